#pragma once

#include <vector>

#include "core/values/EnvironmentSettings.h"

namespace vexa {

// Metres between the middles of two cars: they touch, but don't merge.
inline constexpr float LeastDistance = 1.8f;

// The place to which a car may go on its way to `target` without standing in one of `others`. DistanceCheck gives way
// to the first car that is too near, Overlap to all of them, and Cast also stops at those that it would have passed
// through. The place is never moved up or down.
Vector3 KeepApart(OverlapCheckType check, Vector3 from, Vector3 target, const std::vector<Vector3>& others);

// The velocity of a car after a step in which it may have touched cars of other players, whose games felt no touch.
// `speeds` are those of these cars, at least one. The new speed stays between theirs and the car's own: otherwise two
// games would throw each other's cars ever further, or stop them dead.
Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds);

}  // namespace vexa
