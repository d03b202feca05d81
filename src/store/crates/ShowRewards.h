#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "backend/Rewards.h"

namespace vexa {

// Gives the rewards to the player, saves them together with whatever the caller has marked as claimed, and then shows
// them: crates and cards on the loot screen, coins and the like in a dialog. `source` says where the rewards come
// from, for example Constants::RESOURCE_ITEM_TYPE_CAREERPATH. Calls `onSeen` when the player has seen the rewards.
void ShowRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source, std::function<void()> onSeen = {});
// Does what ShowRewards does, but without the dialog. Instead, coins and the like fly to their counters the next time
// that the player sees the menu's race page.
void CollectRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source,
                    const std::function<void()>& onSeen);

}  // namespace vexa
