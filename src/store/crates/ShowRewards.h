#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "backend/Rewards.h"

namespace vexa {

// Gives the rewards to the player, saves them together with whatever the caller has marked as claimed, and then shows
// them: crates and cards on the loot screen, coins and the like in a dialog. `itemType` labels where they come from, as
// in Constants::RESOURCE_ITEM_TYPE_CAREERPATH. Calls back when the player has seen them.
void ShowRewards(const std::vector<RewardDataDTO>& rewards, std::string_view itemType,
                 std::function<void()> onSeen = {});
// The same without the dialog: coins fly to their counter as soon as the race page shows it.
void CollectRewards(const std::vector<RewardDataDTO>& rewards, std::string_view itemType,
                    const std::function<void()>& onSeen);

}  // namespace vexa
