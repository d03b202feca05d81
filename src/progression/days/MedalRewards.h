#pragma once

#include <optional>
#include <string>

#include "backend/Rewards.h"

namespace vexa {

// The medals of a league have earned a reward: it counts as claimed and is the caller's to give; both are saved
// together. Nothing when there aren't enough medals, or no more rewards today.
std::optional<RewardDataDTO> TakeMedalReward(const std::string& leagueId);

}  // namespace vexa
