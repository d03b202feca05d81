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
// Deletes them all on this device. `RivalsManager` finds others when it is asked next.
void ForgetRivals();

}  // namespace vexa
