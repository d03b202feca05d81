#pragma once

#include <optional>

#include "player/record/RewardTracks.h"

// The login calendars: one for everybody, one for VIP players. Both count each day of play; only the player's own
// calendar pays for it.
namespace vexa::LoginDays {

// The calendar of VIP players, or that of everybody.
LoginRewardTrack& Track(bool isVip);
// Counts today, once; false when it was counted before. Days without a visit don't count.
bool Count();
// Days whose rewards wait.
int GetUnclaimedLoginRewards(bool isVip);
// Marks the next waiting day as claimed and returns its reward. The caller gives the reward, and saves both together.
// Nothing when no day waits.
std::optional<RewardDataDTO> Take(bool isVip, bool isDoubled);

}  // namespace vexa::LoginDays
