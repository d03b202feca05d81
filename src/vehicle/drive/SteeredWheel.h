#pragma once

#include <cmath>

#include "engine/base/Math.h"

namespace vexa {

// How far the edge of a tyre would stick out of the wheel arch when the wheel is steered by `steering` degrees. The
// wheel is drawn nearer to the car's middle by this distance.
inline float SteeredReach(float steering, float radius, float width) {
    const float turn = std::abs(steering) * engine::DegreesToRadians;
    return radius * std::sin(turn) - width / 2 * (1 - std::cos(turn));
}

}  // namespace vexa
