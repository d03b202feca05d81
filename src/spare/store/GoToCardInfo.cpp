/*
 * Leads from the active loot screen to the scene's card page, which is looked up even while it is
 * inactive.
 */
#include "spare/store/GoToCardInfo.h"

#include "core/flow/StateManager.h"
#include "garage/StateCardInfo.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

void GoToCardInfo(StateLootModule& loot, std::shared_ptr<InventoryCardData> card) {
    auto* page = World::Instance().FindFirst<StateCardInfo>(InactiveToo);
    if (!page || loot.State != StateBase::StateActive) return;
    if (page->State == StateBase::StateParented) return;  // the loot screen was opened from this page
    // The page gets its card before it becomes the active state.
    page->Initialize(std::move(card));
    loot.StateManager->SetActiveState(page);
}

}  // namespace vexa
