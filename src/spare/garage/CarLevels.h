#pragma once

#include <string>

namespace vexa {

// How many of the player's cars could go up a level now: he has the cards and the coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// Estimates how many cards the player still needs for the car's highest level: the cards for all levels after the next
// one, minus those that he has. So the result can be below 0. At the highest level it is 0.
//
// For a car that he doesn't own, the result is the cards for the last level, or 0 if `carUnlocked` is false: then he
// can't find the car's cards yet.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
