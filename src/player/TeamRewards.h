#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "backend/Rewards.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The rewards of a team's boards. Whether the player takes one from the board or finds it in his mailbox later, it goes
// by one name, and so he gets it once.
struct TeamRewards {
    // The reward of that tier, or the highest one for tiers beyond.
    static RewardDataDTO OfTask(int tier);
    static RewardDataDTO OfBoard(int tier);

    // The name that marks a reward as taken in the player's record. `claimed` is one of TeamRewardsDTO::Claims, and the
    // week ends at `resetDate`.
    static std::string ClaimOf(std::int64_t resetDate, const std::string& claimed);
    static bool IsTaken(const std::string& claim);
    // Removes the names of all other weeks from the record: nobody needs them any more.
    static void ForgetOtherWeeks(std::int64_t resetDate);
    // What a letter about a past week still brings the player.
    static std::vector<RewardDataDTO> StillOwed(const TeamRewardsDTO& letter);
};

}  // namespace vexa
