#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"
#include "protocol/GhostData.h"

namespace vexa {

// The lap of a car that is as strong as any may be, driven by a program that knows the best line and boosts wherever it
// can. The server refuses laps that are much quicker.
struct QuickestLap {
    float Seconds = 0;              // 0 when the car didn't finish the lap
    std::vector<DataPoint> Points;  // the way that the car took

    static QuickestLap Of(const CarValues& car, const std::string& track);
    // The car that is the quickest on this track.
    static const CarValues& CarFor(const std::string& track);
    // Drives the lap of that car and writes its time down for the server, in content/catalog/quickest-laps.json. False
    // when the car didn't finish, or the file can't be written.
    static bool Store(const std::string& track);
};

}  // namespace vexa
