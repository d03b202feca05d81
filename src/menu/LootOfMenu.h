#pragma once

#include "store/LootScreen.h"

namespace vexa {

// Opens the menu's loot screen for what the player has just got.
class LootOfMenu : public LootScreen {
public:
    // True while a page of the main menu is open.
    bool MayOpen() override;
    void Show(const Loot& loot) override;
};

}  // namespace vexa
