#pragma once

#include <string>

namespace vexa {

// The player gets a build for that league like the one with which the active league begins, of those of its cards that
// he owns. False without the car.
bool AddDefaultbuild(const std::string& paramLeagueId);

}  // namespace vexa
