#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What stands between an owned card and its next level.
struct CardUpgrade {
    int RequiredAmount = 0;  // cards that the next level uses up
    int Price = 0;           // coins
    bool IsMaxed = false;
    bool HasCards = false;   // enough for the next level
    bool CanAfford = false;  // cards and coins

    static CardUpgrade Of(const InventoryCardData& card);
    // Pays for the next level, raises the card to it, gives the player experience and saves his record. When CanAfford
    // is false, changes nothing and returns false.
    static bool LevelUp(InventoryCardData& card);
};

}  // namespace vexa
