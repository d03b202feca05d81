#include "multiplayer/KeepApart.h"

#include <algorithm>
#include <cmath>

namespace vexa {

static constexpr float ShortestWay = 1e-4f;  // metres: anything shorter has no direction

// When `place` is too near to the other car, moves it away from there and returns true.
static bool GiveWay(Vector3& place, Vector3 other) {
    const Vector3 away = place - other;
    if (Length(away) >= LeastDistance || Length(away) < ShortestWay) return false;
    const Vector3 kept = other + Normalized(away) * LeastDistance;
    place = {kept.X, place.Y, kept.Z};
    return true;
}

// Returns how much of the way to `target` a car can drive before it touches another car: from 0 to 1, where 1 is the
// whole way. Cars that it touches at the start don't count, so that it can drive away from them.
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
        const float metresToTouch = along - std::sqrt(LeastSquared - asideSquared);
        if (metresToTouch < length) share = std::min(share, metresToTouch / length);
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
    // DistanceCheck gives way only to the first car that is too near. The other checks give way to all.
    const bool givesWayOnce = check == OverlapCheckType::DistanceCheck;
    for (const Vector3& other : others)
        if (GiveWay(place, other) && givesWayOnce) break;
    return place;
}

// Limits the speed of a car after a hit, so that the hit neither throws the car far nor stops it dead. The new speed
// lies between the car's own speed before the hit and the speeds of the cars that it may have touched.
Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds) {
    // Not only the hit changes the speed in this step. So the limits below leave room for what the engine may have
    // added, and for what a wall may have taken away.
    constexpr float ByEngine = 0.5f, ByWall = 1;  // metres a second
    const float own = Length(before);
    const auto [slowest, fastest] = std::ranges::minmax(speeds);
    const float least = std::min(own, slowest) - ByWall;
    const float most = std::max(own, fastest) + ByEngine;
    // When the car is too slow, the missing speed is added in the direction in which it drove before the hit.
    const Vector3 ahead = Normalized(before);
    const float missing = least - Dot(after, ahead);
    const Vector3 velocity = missing > 0 ? after + ahead * missing : after;
    const float speed = Length(velocity);
    return speed > most ? velocity * (most / speed) : velocity;
}

}  // namespace vexa
