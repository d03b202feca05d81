#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// The cards that all levels above the car's next one take, less those that the player has: below 0 when he has more.
// 0 at the highest level. For a car that he doesn't own, only the cards of the last level if `carUnlocked`, else 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
