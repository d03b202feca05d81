#pragma once

#include <memory>
#include <string>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// The build's power in a race that begins now. It includes the power that a running challenge lends to the car. This
// number is only for comparing builds: the player reads the car's own power, without the challenge.
int RacePower(const CarPartBuild& build);
// The same for one of the player's cars, with the parts that he has fitted for the car's league.
int RacePower(const std::shared_ptr<InventoryCarData>& car);
// "Power 430".
std::string PowerText(std::int64_t power);
// "Power 430 +20%": what the challenge lends comes on top.
std::string PowerText(const InventoryCarData& car, std::int64_t power);
// " +12": a change, written after a power. Empty for 0.
std::string PowerChange(std::int64_t change);
// "+20%": the power that a running challenge lends to the car. Empty for other cars.
std::string LentShare(const InventoryCarData& car);
// "1d 14h": how long the challenge goes on lending it. Empty for other cars.
std::string LentFor(const InventoryCarData& car);

}  // namespace vexa
