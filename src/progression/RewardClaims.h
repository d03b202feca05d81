#pragma once

#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

#include "player/record/RewardTracks.h"

namespace vexa {

// Returns the player's current reward track of the career, after setting its progress to the trophies that he has now.
CareerRewardTrack& GetCareerTrack();
// Marks the next step of the career track as claimed, and returns its reward. The caller must give the reward to the
// player, and save it together with the mark. Empty when there is no step to claim.
std::optional<RewardDataDTO> TakeCareerStep();
// Searches all reward tracks of the career for the first reward of one of these kinds that needs at least `trophies`.
// Returns the reward and the number of trophies that it needs. The reward is null when none was found.
std::pair<const RewardDataDTO*, int> CareerRewardFrom(int trophies, std::initializer_list<RewardType> kinds);

// What an objective pays at the player's present level.
std::vector<RewardDataDTO> RewardsOf(const DailyObjectiveAsset& objective);
// Puts what an objective pays into the wallet, and saves it.
void PayObjective(const DailyObjectiveAsset& objective);
// Marks the objective as claimed, and pays it. False when it isn't reached, or was claimed before.
bool ClaimObjective(DailyObjectiveRewardTrack& objective);
// Pays the objectives of a day that is over, if they were reached and not claimed.
void PayReachedObjectives(DailyObjectives& endedDay);
// True when PayReachedObjectives has paid something since the last call: for telling the player once.
bool TakeNewsOfPaidObjectives();

}  // namespace vexa
