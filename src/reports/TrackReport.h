#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"
#include "track/build/Track.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {

class RacingLine;

// The habits of the automatic driver that drives the measured laps. It always drives at full gas.
struct LapDriver {
    float LooksAhead = 9;  // metres to the point on the road for which it steers; at speed the point lies farther away
    bool Boosts = false;   // whether it boosts on straight road
};

// What is measured on a track, and in a lap that the automatic driver drives on it.
struct TrackFigures {
    float Length = 0;           // metres
    float Lap = 0;              // seconds, from a flying start; 0 when it was never finished
    float TopSpeed = 0;         // km/h
    float LowestSpeed = 0;      // km/h, in the flying lap
    float LongestStraight = 0;  // metres
    float TightestCorner = 0;   // metres of radius
    float FarthestOff = 0;      // metres from the centre of the road, in the flying lap
    float AirTime = 0;          // seconds of that lap with all wheels in the air

    enum class Way { Middle, Line };  // the middle of the road, or the line that bends least
    static TrackFigures Of(const std::string& trackId, const CarValues& car, Way way = Way::Middle);
    static const CarValues& UsualCar();
    // Sets the length, the longest straight and the tightest corner.
    static void MeasureShape(const Spline& center, TrackFigures& figures);
    // Drives `laps` laps from where the car is, along the middle or the given line; false when the car doesn't
    // finish them. `laps` needn't be a whole number.
    static bool DriveLap(TestDrive& drive, const Spline& center, TrackFigures& figures,
                         const RacingLine* line = nullptr, float laps = 1, const LapDriver& driver = {});
    // Prepares a flying lap. The car starts on the grid, crosses the finish line and drives a whole lap, so that it
    // comes to the line again at full speed. False when the car doesn't get that far.
    static bool DriveRunUp(TestDrive& drive, const Track& track, const RacingLine& line, const LapDriver& driver = {});
};

// Prints the figures of every shipped track, or of those named; `car=NAME` chooses the car. The exit code is 1
// when a lap wasn't finished.
int RunTrackReport(const std::vector<std::string>& arguments);

}  // namespace vexa
