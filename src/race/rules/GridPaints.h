#pragma once

#include <string>
#include <vector>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// Tells everybody on a grid apart: people keep their paint; a rival who would come in nearly the colour of one of them,
// or of a rival before him, gets another main paint.
void KeepPaintsApart(const std::vector<CarPartBuild*>& people, const std::vector<CarPartBuild*>& rivals);

}  // namespace vexa
