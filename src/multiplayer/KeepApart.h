#pragma once

#include <vector>

#include "core/values/EnvironmentSettings.h"

namespace vexa {

// Metres between the middles of two cars: they touch, but don't merge.
inline constexpr float LeastDistance = 1.8f;

// Where a car may go that wants to `target`, so that it stays out of `others`. DistanceCheck gives way to the first one
// that is too near, Overlap to all of them, and Cast also stops at what it would have passed through. The car is moved
// only sideways, never up or down.
Vector3 KeepApart(OverlapCheckType check, Vector3 from, Vector3 target, const std::vector<Vector3>& others);

// The velocity of a car after a step in which it may have touched cars of other players, whose games felt no touch. It
// lies between their speeds and the car's own: otherwise two games would throw each other's cars ever further, or stop
// them dead.
Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds);

}  // namespace vexa
