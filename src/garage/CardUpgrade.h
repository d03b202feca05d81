#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What stands between an owned card and its next level.
struct CardUpgrade {
    int RequiredAmount = 0;  // cards
    int Price = 0;           // coins
    bool IsMaxed = false;
    bool HasCards = false;
    bool CanAfford = false;  // cards and coins

    static CardUpgrade Of(const InventoryCardData& card);
    // Pays, raises the card by a level, gives the player experience for it, and saves him. False, with nothing changed,
    // when it can't be paid.
    static bool LevelUp(InventoryCardData& card);
};

}  // namespace vexa
