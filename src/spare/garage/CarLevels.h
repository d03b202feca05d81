#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// How many cards the player lacks for the car's highest level, leaving out those that its very next level takes. Below
// 0 when he has more. For a car that he doesn't own: the cards of the last level alone if `carUnlocked`, else 0.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
