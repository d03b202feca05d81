#pragma once

#include <optional>

#include "player/record/RewardTracks.h"

// The two login calendars. Both count each day of play, but only one pays for it: a VIP player has the VIP calendar,
// everybody else the other.
namespace vexa::LoginDays {

LoginRewardTrack& Track(bool isVip);
// Counts today, once; false when it was counted before. Days without a visit don't count.
bool CountToday();
// Days whose rewards wait.
int GetUnclaimedLoginRewards(bool isVip);
// Marks the next waiting day as claimed and returns its reward. The caller gives the reward, and saves both together.
// Nothing when no day waits.
std::optional<RewardDataDTO> Take(bool isVip, bool isDoubled);

}  // namespace vexa::LoginDays
