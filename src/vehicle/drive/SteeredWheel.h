#pragma once

#include <cmath>

#include "engine/base/Math.h"

namespace vexa {

// How far the edge of a tyre would stand out of its arch when it is steered by so many degrees. The wheel is drawn that
// much nearer to the car's middle.
inline float SteeredReach(float steering, float radius, float width) {
    const float turn = std::abs(steering) * engine::DegreesToRadians;
    return radius * std::sin(turn) - width / 2 * (1 - std::cos(turn));
}

}  // namespace vexa
