#include "multiplayer/KeepApart.h"

#include <algorithm>
#include <cmath>

namespace vexa {

static constexpr float Touching = 1e-4f;

static bool GiveWay(Vector3& target, Vector3 other) {
    const Vector3 away = target - other;
    if (Length(away) >= LeastDistance || Length(away) < Touching) return false;
    const Vector3 kept = other + Normalized(away) * LeastDistance;
    target = {kept.X, target.Y, kept.Z};
    return true;
}

// The share of its way at which a car touches the first of the others; 1 when it meets none. A car may leave one that
// it touches already.
static float FreeShare(Vector3 from, Vector3 target, const std::vector<Vector3>& others) {
    const Vector3 way = target - from;
    const float length = Length(way);
    float share = 1;
    if (length < Touching) return share;
    for (const Vector3& other : others) {
        const Vector3 offset = other - from;
        const float along = Dot(offset, way) / length;
        const float aside = Dot(offset, offset) - along * along;
        if (along <= 0 || aside >= LeastDistance * LeastDistance || Length(offset) < LeastDistance) continue;
        const float touches = along - std::sqrt(LeastDistance * LeastDistance - aside);
        if (touches < length) share = std::min(share, touches / length);
    }
    return share;
}

Vector3 KeepApart(OverlapCheckType check, Vector3 from, Vector3 target, const std::vector<Vector3>& others) {
    if (check == OverlapCheckType::None) return target;
    if (check == OverlapCheckType::Cast) {
        const Vector3 stop = Lerp(from, target, FreeShare(from, target, others));
        target = {stop.X, target.Y, stop.Z};
    }
    for (const Vector3& other : others)
        if (GiveWay(target, other) && check == OverlapCheckType::DistanceCheck) break;
    return target;
}

Vector3 VelocityAfterHit(Vector3 before, Vector3 after, const std::vector<float>& speeds) {
    constexpr float ByEngine = 0.5f, ByWall = 1;  // metres a second that the engine may add, and a wall cost, in a step
    const float own = Length(before);
    const auto [slowest, fastest] = std::ranges::minmax(speeds);
    const Vector3 way = Normalized(before);
    const float missing = std::min(own, slowest) - ByWall - Dot(after, way);
    if (missing > 0) after += way * missing;
    const float most = std::max(own, fastest) + ByEngine, speed = Length(after);
    return speed > most ? after * (most / speed) : after;
}

}  // namespace vexa
