#include "multiplayer/RacePace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vexa {

static constexpr float BetweenLooks = 0.19f;  // seconds; a place that comes sooner after the last one is left out
static constexpr float Memory = 1.5f;         // seconds over which the pace is smoothed
static constexpr float TopSpeed = 90;         // metres a second; a car that seems faster was put somewhere else
// Metres a second by which brakes can change a car's speed in one second. When the speed changes more, the car was hit.
static constexpr float HardestBrake = 75;
// The share of its pace that a car keeps after a hit. A car that is hit again and again soon doesn't count as racing.
static constexpr float AfterHit = 0.6f;

void RacePace::Follow(Vector3 place, double time, const Spline* road) {
    const auto passed = static_cast<float>(time - _time);
    if (!road || road->Length() <= 0 || passed < BetweenLooks) return;
    _time = time;
    constexpr int Refinements = 1;  // a pace needs no exact place
    const float at = road->Nearest(place, Refinements).Fraction * road->Length();
    const float before = std::exchange(_at, at);
    const float speed = Distance(std::exchange(_place, place), place) / passed;
    if (before < 0) return;  // the first place says nothing of a speed
    const float change = speed - std::exchange(_speed, speed);
    if (speed > TopSpeed) return Stop();
    const bool wasHit = std::abs(change) > HardestBrake * passed;
    // When the car begins a new lap, `at` falls from the road's length to 0. The remainder gives the short way that the
    // car has really driven.
    const float along = std::remainder(at - before, road->Length()) / passed;
    if (wasHit)
        _pace *= AfterHit;
    else
        _pace += (along - _pace) * std::min(passed / Memory, 1.0f);
}

}  // namespace vexa
