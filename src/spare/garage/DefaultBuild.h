#pragma once

#include <string>

namespace vexa {

// Gives the player a build for that league. It is a copy of the build with which the active league begins, without the
// parts that he doesn't own. False, and no build, when he doesn't own its car.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
