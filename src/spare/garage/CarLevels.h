#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// How many more cards the player needs for the car's highest level, without counting those for its next level. It is
// below 0 when he has more than enough, and 0 at the highest level.
//
// For a car that he doesn't own, it is the number of cards for the last level when `carUnlocked` is true. Otherwise it
// is 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
