#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"
#include "protocol/GhostData.h"

namespace vexa {

// The quickest lap that a car can drive on a track. Every attribute of the car is raised to the most that the rules
// allow. The car is driven by a program, which knows the best line and boosts wherever it can. The server refuses
// players' laps that are much quicker.
struct QuickestLap {
    float Seconds = 0;              // 0 when the car didn't finish the lap
    std::vector<DataPoint> Points;  // the way that the car took

    static QuickestLap Of(const CarValues& car, const std::string& track);
    // The car that is the quickest on this track.
    static const CarValues& CarFor(const std::string& track);
    // Drives the lap with the quickest car and writes its time into content/catalog/quickest-laps.json, for the server.
    // False when the car didn't finish, or the file can't be written.
    static bool Store(const std::string& track);
};

}  // namespace vexa
