#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// How many cards raise the car from its next level to the highest one, less those that the player has. So it is below 0
// when he has more. At the highest level it is 0.
//
// For a car that he doesn't own, returns the cards for the last level if `carUnlocked` is true, and 0 if not.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
