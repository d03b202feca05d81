#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "relay/room/Room.h"

namespace vexa::relay {

struct RaceResult {
    std::shared_ptr<relay::Player> Player;
    int OriginalSkillRating = 0;
    int DeltaSkillRating = 0;
    int Placement = 0;  // from 1
    float TotalTime = 0;
    std::vector<float> LapTimes;  // as far as he told them
};

// The result of a room's race as its data tells it, for screens.
struct ResultsController {
    static inline std::vector<RaceResult> SortedResults;  // of the race that ended last

    static void SetResults(const Room& room);
    // Drivers that didn't come in have 0 or less: they come last.
    static float TimeForSort(float time);
};

}  // namespace vexa::relay
