#pragma once

#include <memory>
#include <string>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// What the build is worth in a race that begins now: a challenge makes its car stronger while it runs. Only to compare:
// the player reads the power that is the car's own, which stays when the challenge is over.
int RacePower(const CarPartBuild& build);
// The same for a car, with the parts that are fitted in its league.
int RacePower(const std::shared_ptr<InventoryCarData>& car);
std::string PowerText(std::int64_t power);
// "Power 430 +20%": what the challenge lends comes on top.
std::string PowerText(const InventoryCarData& car, std::int64_t power);
// " +12", behind the power that another level or part would change by so much. Empty when it wouldn't.
std::string PowerChange(std::int64_t change);
// "+20%". Empty for other cars.
std::string LentShare(const InventoryCarData& car);
// How long it goes on doing so: "1d 14h". Empty for other cars.
std::string LentFor(const InventoryCarData& car);

}  // namespace vexa
