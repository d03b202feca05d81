#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// How many cards the player still needs for his car's levels above the next one. The next level's own cards don't
// count. The number is below 0 when he has more cards than that, and 0 at the highest level.
// `carUnlocked` only matters for a car that he doesn't own: true gives the cards of the last level, false gives 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
