#pragma once

#include <memory>
#include <string>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// What the build is worth in a race that begins now: a challenge makes its car stronger while it runs.
int RacePower(const CarPartBuild& build);
// The same for a car, with the parts that are fitted in its league.
int RacePower(const std::shared_ptr<InventoryCarData>& car);
// "Power 515 +20%": how much of it the challenge lends stands behind it.
std::string RacePowerText(const InventoryCarData& car, std::int64_t power);
// That alone: "+20%". Empty for other cars.
std::string LentShare(const InventoryCarData& car);
// How long it goes on doing so: "1d 14h". Empty for other cars.
std::string LentFor(const InventoryCarData& car);

}  // namespace vexa
