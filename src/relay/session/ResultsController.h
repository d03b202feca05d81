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
    std::vector<float> LapTimes;  // when each lap ended, in seconds after the start; only laps that his device has told
};

// Reads the results of a race from the data of its room, for the screens that show them.
struct ResultsController {
    static inline std::vector<RaceResult> SortedResults;  // of the race that ended last

    static void SetResults(const Room& room);
    // Turns a driver's total time into a number by which drivers can be sorted: first those who came in, then those who
    // are still on the road (time 0), then those who never started (-1).
    static float TimeForSort(float time);
};

}  // namespace vexa::relay
