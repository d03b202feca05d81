#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// How many cards the player still needs for the car's highest level. The cards for its next level aren't counted, so
// the number can be below 0. At the highest level it is 0.
//
// For a car that he doesn't own, only the cards for the last level count. Then `carUnlocked` tells whether he can find
// the car's cards at all; if not, the number is 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
