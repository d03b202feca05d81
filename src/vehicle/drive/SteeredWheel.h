#pragma once

#include <cmath>

#include "engine/base/Math.h"

namespace vexa {

// How far the edge of a tyre that is steered by so many degrees would stand out of its arch: it is drawn so much
// nearer to the car's middle.
inline float SteeredReach(float steering, float radius, float width) {
    const float turn = std::abs(steering) * engine::DegreesToRadians;
    return radius * std::sin(turn) - width / 2 * (1 - std::cos(turn));
}

}  // namespace vexa
