#pragma once

#include <vector>

#include "core/values/EnvironmentSettings.h"

namespace vexa {

// Metres between the middles of two cars: they touch, but don't merge.
inline constexpr float LeastDistance = 1.8f;

// A car wants to drive from `from` to `target`, and other cars stand at `others`. Returns the place to which the car
// may go: `target` itself or, when another car is in the way, another place at the same height. OverlapCheckType tells
// what each kind of check does.
Vector3 KeepApart(OverlapCheckType check, Vector3 from, Vector3 target, const std::vector<Vector3>& others);

// Returns the velocity that a car gets after a step in which it may have touched cars of other players. `before` is the
// car's velocity before the step, and `after` is what physics has made of it. `speeds` holds the speed of each touched
// car, and must not be empty.
// The new speed stays between the car's own speed and the speeds of the touched cars. Otherwise the games of two
// players would throw each other's cars ever further, or stop them dead.
Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds);

}  // namespace vexa
