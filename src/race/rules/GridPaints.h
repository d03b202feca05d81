#pragma once

#include <string>
#include <vector>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// Gives a rival's car another paint when it would look like the car of one of the `people`, or like that of a rival
// before him. The cars of `people` keep their paint.
void KeepPaintsApart(const std::vector<CarPartBuild*>& people, const std::vector<CarPartBuild*>& rivals);

}  // namespace vexa
