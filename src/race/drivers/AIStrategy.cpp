#include "race/drivers/AIStrategy.h"

#include "engine/graphics/effects/DebugLines.h"
#include "race/drivers/Drv_AICarController.h"

namespace vexa {

static constexpr Color Met{1, 0.3f, 0.2f}, Clear{0.3f, 1, 0.4f};

AIStrategy::Look AIStrategy::GetRay(const Object& car, float angle) const {
    constexpr float LeastAhead = 1;  // metres from the car's middle
    const Vector3 forward = car.Forward();
    return {car.Position() + Vector3{0, rayYoffset, 0} + forward * (rayZoffset + LeastAhead),
            Quaternion::AngleAxis(angle, car.Up()) * forward};
}

// In a race only cars have a physical body.
static bool IsCar(const RayHit& hit) { return hit.Hit->AttachedBody() != nullptr; }

bool AIStrategy::IsPlayerHit(const RayHit& hit) {
    return IsCar(hit) && hit.Hit->Owner().Layer() == Physics::Layer("PlayerCar");
}

bool AIStrategy::IsAiPlayerHit(const RayHit& hit) { return IsCar(hit) && !IsPlayerHit(hit); }

bool AIStrategy::Avoid(const RayHit& hit) const {
    return (avoidPlayerCar || !IsPlayerHit(hit)) && (avoidOtherAIs || !IsAiPlayerHit(hit));
}

bool AIStrategy::RayCast(const Look& look, RayHit& hit, float length, LayerMask layers) const {
    if (!useRaycastAll) {
        hit = Physics::Ray(look.Origin, look.Direction, length, layers);
        return hit && Avoid(hit);
    }
    RayHit hits[3];  // the nearest things, in the order of distance
    const int count = Physics::RayAll(look.Origin, look.Direction, length, hits, layers);
    for (int i = 0; i < count; ++i) {
        if (!Avoid(hits[i])) continue;
        hit = hits[i];
        return true;
    }
    return false;
}

float AIStrategy::CalculateRayInput(Drv_AICarController& car) const {
    const struct {
        float Angle;
        int Length;
        float Most;
    } pairs[] = {{wideAngle, wideRayLength, WideMaxSteeringInput},
                 {tightAngle, tightRayLength, TightMaxSteeringInput},
                 {sideAngle, sideRayLength, SideMaxSteeringInput}};
    float steering = 0;
    for (const auto& pair : pairs) {
        for (const float side : {1.0f, -1.0f}) {  // to the right, then to the left
            RayHit hit;
            const auto length = static_cast<float>(pair.Length);
            const Look ray = GetRay(car.Owner(), side * pair.Angle);
            const bool isMet = RayCast(ray, hit, length, car.Avoidlayers);
            if (drawRays) DebugLines::Add(ray.Origin, ray.Origin + ray.Direction * length, isMet ? Met : Clear);
            if (!isMet) continue;
            // Away from what was met, and more so the nearer it is.
            steering += Lerp(-side * pair.Most, 0.0f, hit.Distance / length);
        }
    }
    car.ignoreWaypointNow = std::abs(steering) > 0.5f;  // keeping clear now matters more than the route
    return steering;
}

}  // namespace vexa
