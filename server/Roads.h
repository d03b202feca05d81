#pragma once

#include <limits>
#include <map>
#include <string>
#include <vector>

#include "protocol/GhostData.h"

namespace server {

// Where the road of each track runs, known from the laps that come with the game. With this, the server recognizes
// laps and races that nobody can have driven.
class Roads {
public:
    // The first call is slow: it reads the laps of all tracks.
    static const Roads& Shared();

    bool Has(const std::string& track) const { return _roads.contains(track); }
    // Online races need a track with a known road, so that false times are recognized. Returns `track` if its road is
    // known, and otherwise another such track.
    std::string Known(const std::string& track) const {
        return Has(track) || _roads.empty() ? track : _roads.begin()->first;
    }
    // False for a lap that no car can have driven on this track in that time.
    bool CanBeLap(const std::string& track, const std::vector<vexa::DataPoint>& lap, double seconds) const;
    // The time that counts for a lap: `told` by its driver, or longer if the lap itself shows a longer time.
    double TimeOf(const std::string& track, const std::vector<vexa::DataPoint>& lap, double told) const;
    // How far a car has come in a race. Marks are places along the road that each lap passes.
    struct Drive {
        std::size_t Passed = 0;  // marks that the car has passed, in all laps together
        double Earliest = 0;     // the earliest moment at which the car can have passed the last of these marks
        float ToNext = std::numeric_limits<float>::max();  // metres to the next mark
    };
    // Notes that the car is at `place` at the moment `now`, in seconds. Counts all marks that it has passed since the
    // last call.
    void Follow(const std::string& track, Drive& drive, engine::Vector3 place, double now) const;
    // The number of laps in a race on that track.
    int LapsOf(const std::string& track) const { return Find(track).Laps; }
    // Seconds of the best lap that comes with the game; 0 for an unknown track.
    double BestRecordedLap(const std::string& track) const { return Find(track).BestRecordedLap; }
    // False when no car can drive the laps in that time, or when `passed` (Drive::Passed) is too low for them.
    bool CanBeRace(const std::string& track, int laps, double seconds, std::size_t passed) const;

private:
    Roads();

    // A place on the road; where the road parts, a place on each of its branches.
    using Mark = std::vector<engine::Vector3>;
    struct Road {
        std::vector<Mark> Marks;                         // a lap passes them in this order, one every few seconds
        std::vector<std::vector<vexa::DataPoint>> Ways;  // the recorded laps that come with the game
        engine::Vector3 Line;                            // where a lap begins and ends
        // Points along the road at the line. The vector's length is the time in which a car drives a metre there.
        // TimeOf needs it to add the time from the line to a lap's first point, and from the last point to the line.
        engine::Vector3 SecondsPerMetre;
        double QuickestLap = 0;      // seconds; no car can drive a lap in less, even if it begins the lap at full speed
        double BestRecordedLap = 0;  // seconds of the best lap that comes with the game
        int Laps = 1;                // the number of laps in a race
    };
    // Returns the metres from `place` to the nearest place of the mark. When `place` isn't finite, returns the largest
    // number.
    static float ToMark(engine::Vector3 place, const Mark& mark);
    // Returns how many metres `place` lies above the road. Where the road crosses over itself, its upper part counts.
    static float HeightOver(const Road& road, engine::Vector3 place);
    // Returns the metres from `place` to the road, as seen on a map.
    static float ToRoad(const Road& road, engine::Vector3 place);
    // For an unknown track, returns a road that has no marks.
    const Road& Find(const std::string& track) const;

    std::map<std::string, Road> _roads;
};

}  // namespace server
