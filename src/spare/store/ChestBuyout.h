#pragma once

#include "player/record/LootChestData.h"

namespace vexa {

// The price, in gems, for opening a chest that would be ready in `secondsLeft`.
int CalculateBuyoutCost(double secondsLeft);
// Pays this price and makes the chest ready. False, with nothing changed, when the player can't pay. The payment is
// saved only when the chest is opened, together with what was in it.
bool BuyOut(LootChestData& chest, double secondsLeft);

}  // namespace vexa
