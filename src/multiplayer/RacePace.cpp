#include "multiplayer/RacePace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vexa {

static constexpr float BetweenLooks = 0.19f;  // seconds; places that come sooner are left out
static constexpr float Memory = 1.5f;         // seconds over which the pace is smoothed
static constexpr float TopSpeed = 90;         // metres a second; a car that seems faster was put somewhere else
static constexpr float HardestBrake = 75;     // metres a second, in a second: only a hit changes more
static constexpr float AfterHit = 0.6f;       // share of the pace after a hit; a car hit again and again isn't racing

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
    // A lap ends where it begins: the remainder is the shorter way between two places on it.
    const float along = std::remainder(at - before, road->Length()) / passed;
    if (wasHit)
        _pace *= AfterHit;
    else
        _pace += (along - _pace) * std::min(passed / Memory, 1.0f);
}

}  // namespace vexa
