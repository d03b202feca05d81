#include "store/crates/ShowRewards.h"

#include "core/flow/BaseController.h"
#include "progression/rewards/PopupRewards.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

void ShowRewards(const std::vector<RewardDataDTO>& rewards, std::string_view itemType, std::function<void()> onSeen) {
    const Loot loot = GiveRewards(rewards, itemType);
    const bool isPlain = loot.ChestIcon.empty() && loot.Cards.empty() && loot.Pictures.empty();
    auto* lootScreen = World::Instance().FindFirst<StateLootModule>(true);
    auto* scene = World::Instance().FindFirst<BaseController>();
    if (!isPlain && lootScreen && scene) {
        scene->SetActiveState(lootScreen);
        return lootScreen->InitializeState(loot, std::move(onSeen));
    }
    if (!ShowPopupRewards(rewards, onSeen) && onSeen) onSeen();
}

}  // namespace vexa
