#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// Cards that the player's car still lacks for its highest level, not counting those for its very next one. Below 0 when
// he has more than enough.
// For a car that he doesn't own, only the cards of the last level count. A locked car gives 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
