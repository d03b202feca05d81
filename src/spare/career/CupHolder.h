#pragma once

#include <string>
#include <vector>

#include "player/PlayerItemData.h"

namespace vexa {

// How many cups a league has, and how many of them are open to the player's rank.
int GetLeagueCupsAmount(const std::string& leagueId);
int GetUnlockedLeagueCupsAmount(const std::string& leagueId);

// Up to three of the player's rivals, in any order.
std::vector<PlayerItemData> GetLocalAIOpponents();
// Deletes all of the player's rivals from this device. `RivalsManager` finds new ones when it is next used.
void ForgetRivals();

}  // namespace vexa
