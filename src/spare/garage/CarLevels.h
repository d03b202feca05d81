#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// The cards that lead from the car's next level to its highest one, less those that the player has. That may be below
// 0. For a car that he doesn't own: the cards that its last level takes, or 0 without `carUnlocked`.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
