#pragma once

#include <string>

namespace vexa {

// Gives the player a first build for the league `paramLeagueId`. Whichever league that is, the car and the parts are
// those with which the active league begins. Parts that he doesn't own are left out. False, and no build, when he
// doesn't own the car.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
