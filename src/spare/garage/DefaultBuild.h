#pragma once

#include <string>

namespace vexa {

// Gives the player a first build for the league `paramLeagueId`. Whichever league that is, the car and the parts are
// those with which the active league begins. Parts that the player doesn't own are left out. If he doesn't own the car,
// he gets no build, and the function returns false.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
