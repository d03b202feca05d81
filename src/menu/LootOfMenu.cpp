#include "menu/LootOfMenu.h"

#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "store/PopupStoreOffer.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

bool LootOfMenu::MayOpen() {
    const MenuController* menu = MenuController::Instance();
    return menu && menu->MainScreen->IsPageOpen();
}

void LootOfMenu::Show(const Loot& loot) {
    MenuController* menu = MenuController::Instance();
    if (!menu) return;
    // A purchase may be delivered late, while the player looks at another offer. That popup would hide the loot.
    if (PopUpManager* popups = PopUpManager::Instance()) popups->TryClosePopup<PopupStoreOffer>();
    // The module must be the active state before it gets the loot: when the loot is empty, it ends its state at once.
    menu->SetActiveState(menu->LootModule);
    menu->LootModule->InitializeState(loot);
}

}  // namespace vexa
