#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Whether the bodies of two cars are nearer to each other than that many metres.
bool AreTouching(const Object& car, const Object& other, float gap);

}  // namespace vexa
