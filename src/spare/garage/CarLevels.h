#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// Cards that the player's car still lacks for its highest level. Those for its very next level aren't counted, and the
// result is below 0 when he has more than enough. For a car that he doesn't own it is the last level's cards, or 0
// while the car is locked.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
