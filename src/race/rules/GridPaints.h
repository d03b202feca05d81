#pragma once

#include <string>
#include <vector>

#include "gamedata/CarPartBuild.h"

namespace vexa {

// Gives a rival another main paint when his car would look like a person's, or like that of a rival before him. People
// keep their paint.
void KeepPaintsApart(const std::vector<CarPartBuild*>& people, const std::vector<CarPartBuild*>& rivals);

}  // namespace vexa
