#pragma once

#include <string>

namespace vexa {

// Gives the player a copy of the build with which the active league begins, without the parts that he doesn't own. It
// is kept for the league `paramLeagueId`, which may be another one. False, and no build, when he doesn't own its car.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
