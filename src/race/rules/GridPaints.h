#pragma once

#include <string>
#include <vector>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// Tells everybody on a grid apart: who would come in nearly the colour of the player or of a rival before him gets
// another main paint.
void KeepPaintsApart(CarPartBuild& player, const std::vector<CarPartBuild*>& rivals);

}  // namespace vexa
