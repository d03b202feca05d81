#pragma once

#include <optional>
#include <string>

#include "backend/Rewards.h"

namespace vexa {

// If the medals of a league have earned a reward, marks it as claimed and returns it. The caller gives it to the
// player, and saves the reward and the mark together. Returns nothing when there aren't enough medals, or no more
// rewards today.
std::optional<RewardDataDTO> TakeMedalReward(const std::string& leagueId);

}  // namespace vexa
