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
    int Placement = 0;            // from 1
    float TotalTime = 0;          // seconds; 0 or less when he didn't come in
    std::vector<float> LapTimes;  // when each lap ended, in seconds of the race; only those that his device told
};

// The result of a room's race as its data tells it, for screens.
struct ResultsController {
    static inline std::vector<RaceResult> SortedResults;  // of the race that ended last

    static void SetResults(const Room& room);
    // The time to sort by. After those who came in follow drivers on the road (time 0), then those who never started
    // (-1).
    static float TimeForSort(float time);
};

}  // namespace vexa::relay
