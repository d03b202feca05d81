#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "backend/Rewards.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The rewards of a team's boards. The player takes a reward from the board, or later from his mailbox. It has the same
// name in both places, and so he gets it only once.
struct TeamRewards {
    // The reward for one task, and for a whole board. `tier` is the tier of the team's boards. When it is higher than
    // the last tier with a reward of its own, the reward of that last tier is given.
    static RewardDataDTO OfTask(int tier);
    static RewardDataDTO OfBoard(int tier);

    // The name that marks a reward as taken in the player's record. `rewardName` is one of TeamRewardsDTO::Claims.
    // `resetDate` is the end of the week for which the team has its boards.
    static std::string ClaimOf(std::int64_t resetDate, const std::string& rewardName);
    static bool IsTaken(const std::string& claim);
    // Removes the marks of rewards from all weeks but the one that ends at `resetDate`. Nobody needs them any more.
    static void ForgetOtherWeeks(std::int64_t resetDate);
    // The letter lists rewards of a past week. Returns those that the player hasn't taken yet.
    static std::vector<RewardDataDTO> StillOwed(const TeamRewardsDTO& letter);
};

}  // namespace vexa
