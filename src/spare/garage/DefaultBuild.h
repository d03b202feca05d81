#pragma once

#include <string>

namespace vexa {

// Adds a build for the league `paramLeagueId` to the player's builds. Its car and parts are those of the active
// league's default build, even when `paramLeagueId` names another league. Parts that the player doesn't own are left
// out. If he doesn't own the car, no build is added, and the function returns false.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
