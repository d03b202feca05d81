#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// What all levels above the car's next level cost in cards, minus the cards that the player has for this car. At the
// highest level it is 0.
// For a car that he doesn't own, it is the cost of the last level if `carUnlocked` is true, and 0 otherwise.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
