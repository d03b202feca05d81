#pragma once

#include <string>

namespace vexa {

// The player's cars whose next level has its cards and coins.
int GetUpgradeableCarCount();
// False for a car that the player doesn't own.
bool CarIsMaxLevel(const std::string& carId);
// Cards that a car lacks for its highest level, beside those for its next one; below 0 when the player has more. One
// that he doesn't own lacks the last level's cards, and none while it can't be found.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked);

}  // namespace vexa
