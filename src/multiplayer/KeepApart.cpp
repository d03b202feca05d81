#include "multiplayer/KeepApart.h"

#include <algorithm>
#include <cmath>

namespace vexa {

static constexpr float ShortestWay = 1e-4f;  // metres: anything shorter has no direction

// True when the place was too near to the other car, and has been moved.
static bool GiveWay(Vector3& place, Vector3 other) {
    const Vector3 away = place - other;
    if (Length(away) >= LeastDistance || Length(away) < ShortestWay) return false;
    const Vector3 kept = other + Normalized(away) * LeastDistance;
    place = {kept.X, place.Y, kept.Z};
    return true;
}

// The share of its way at which a car touches the first of the others; 1 when it meets none. One that it
// touches already doesn't count, so that it can drive away from there.
static float FreeShare(Vector3 from, Vector3 target, const std::vector<Vector3>& others) {
    const Vector3 way = target - from;
    const float length = Length(way);
    float share = 1;
    if (length < ShortestWay) return share;
    constexpr float LeastSquared = LeastDistance * LeastDistance;
    for (const Vector3& other : others) {
        const Vector3 offset = other - from;
        // The other car is `along` metres ahead on the way, and its distance from the way is the root of
        // `asideSquared`.
        const float along = Dot(offset, way) / length;
        const float asideSquared = Dot(offset, offset) - along * along;
        if (along <= 0 || asideSquared >= LeastSquared || Length(offset) < LeastDistance) continue;
        const float touches = along - std::sqrt(LeastSquared - asideSquared);  // metres from the start of the way
        if (touches < length) share = std::min(share, touches / length);
    }
    return share;
}

Vector3 KeepApart(OverlapCheckType check, Vector3 from, Vector3 target, const std::vector<Vector3>& others) {
    if (check == OverlapCheckType::None) return target;
    Vector3 place = target;
    if (check == OverlapCheckType::Cast) {
        const Vector3 stop = Lerp(from, target, FreeShare(from, target, others));
        place = {stop.X, target.Y, stop.Z};
    }
    const bool givesWayOnce = check == OverlapCheckType::DistanceCheck;
    for (const Vector3& other : others)
        if (GiveWay(place, other) && givesWayOnce) break;
    return place;
}

// Keeps the speed after a hit between the car's own speed and those of the others: a hit may neither throw it far nor
// stop it dead.
Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds) {
    constexpr float ByEngine = 0.5f, ByWall = 1;  // metres a second that the engine may add, and a wall cost, in a step
    const float own = Length(before);
    const auto [slowest, fastest] = std::ranges::minmax(speeds);  // of the cars that it may have touched
    const float least = std::min(own, slowest) - ByWall;
    const float most = std::max(own, fastest) + ByEngine;
    // What the car lacks is added in the direction in which it went.
    const Vector3 ahead = Normalized(before);
    const float missing = least - Dot(after, ahead);
    const Vector3 velocity = missing > 0 ? after + ahead * missing : after;
    const float speed = Length(velocity);
    return speed > most ? velocity * (most / speed) : velocity;
}

}  // namespace vexa
