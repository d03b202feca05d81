#include "store/crates/ShowRewards.h"

#include "core/flow/BaseController.h"
#include "player/record/UIUpdateManager.h"
#include "progression/rewards/PopupRewards.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

// Shows crates and cards on the loot screen. Returns false and shows nothing when the loot is only coins and the like,
// or when the scene has no loot screen.
static bool ShowOnLootScreen(const Loot& loot, const std::function<void()>& onSeen) {
    const bool isPlain = loot.ChestIcon.empty() && loot.Cards.empty() && loot.Pictures.empty();
    auto* lootScreen = World::Instance().FindFirst<StateLootModule>(InactiveToo);
    auto* scene = World::Instance().FindFirst<BaseController>();
    if (isPlain || !lootScreen || !scene) return false;
    scene->SetActiveState(lootScreen);
    lootScreen->InitializeState(loot, onSeen);
    return true;
}

void ShowRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source, std::function<void()> onSeen) {
    const Loot loot = GiveRewards(rewards, source);
    const bool isShown = ShowOnLootScreen(loot, onSeen) || ShowPopupRewards(rewards, onSeen);
    if (!isShown && onSeen) onSeen();
}

void CollectRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source,
                    const std::function<void()>& onSeen) {
    // The counters keep their old amounts until the player leaves the loot screen or comes to the race page. Then coins
    // fly to them.
    constexpr bool thenBursts = true;
    UIUpdateManager::Instance().HoldCurrencies(thenBursts);
    const Loot loot = GiveRewards(rewards, source);
    if (!ShowOnLootScreen(loot, onSeen) && onSeen) onSeen();
}

}  // namespace vexa
