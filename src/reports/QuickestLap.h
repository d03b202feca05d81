#pragma once

#include <string>
#include <vector>

#include "gamedata/CarValues.h"
#include "protocol/GhostData.h"

namespace vexa {

// What a car does that is as strong as any may be, when a program drives it that knows the best line and boosts
// wherever it can. The server believes nobody who is much quicker.
struct QuickestLap {
    float Seconds = 0;  // 0 when it doesn't come round
    std::vector<DataPoint> Points;

    static QuickestLap Of(const CarValues& car, const std::string& track);
    // The car that needs the least there.
    static const CarValues& CarFor(const std::string& track);
    // Notes it for the server, in content/catalog/quickest-laps.json.
    static bool Store(const std::string& track);
};

}  // namespace vexa
