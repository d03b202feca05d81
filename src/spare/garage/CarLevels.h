#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// Cards that the player still lacks for the car's highest level. Those for its very next level aren't counted. Below 0
// when he has more than enough.
// For a car that he doesn't own: the cards that its last level takes, or 0 without `carUnlocked`.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
