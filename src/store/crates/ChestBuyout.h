#pragma once

#include "player/record/LootChestData.h"

namespace vexa {

// Gems for opening a crate that is ready in so many seconds.
int CalculateBuyoutCost(double secondsLeft);
// Pays for a crate that is ready in so many seconds, and makes it ready. False, with nothing changed, when the player
// can't. Nothing is saved: opening it saves both together.
bool BuyOut(LootChestData& chest, double secondsLeft);
bool BuyOutFreeChest();

}  // namespace vexa
