#include "race/rules/TrackHiddenBooster.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<TrackHiddenBooster> registered("TrackHiddenBooster");

bool TrackHiddenBooster::IsBoosterActive(const Body& body) const {
    return std::any_of(ActiveBoosters.begin(), ActiveBoosters.end(),
                       [&](const BoosterData& boosted) { return boosted.RigidObject.Get() == &body; });
}

float TrackHiddenBooster::SpeedFactor(float speed, float targetSpeed) {
    const bool isSlow = speed < targetSpeed * 0.5f;
    if (isSlow) return (targetSpeed - speed) / targetSpeed;
    // Any other car gets next to no push, as if it were only half a km/h below the target speed.
    constexpr float Missing = 0.5f;
    return Missing / targetSpeed;
}

void TrackHiddenBooster::OnTriggerEntered(Collider& other) {
    Body* body = other.AttachedBody();
    const auto* car = body ? body->Owner().Get<Drv_CarControllerV3>() : nullptr;
    if (car && !IsBoosterActive(*body)) Start(StartHiddenBoost(BoostTime, body, BoostForce, car->speed()));
}

Routine TrackHiddenBooster::StartHiddenBoost(float boostTime, Ref<Body> body, Vector3 force, float carSpeed) {
    force.Z *= SpeedFactor(carSpeed, TargetSpeed);
    const Vector3 push = Owner().Rotation() * force;
    ActiveBoosters.push_back({.RigidObject = body, .BoostActive = true});  // listed only while the boost lasts
    // The car is pushed once in each physics step, so that the boost is equally strong at every frame rate.
    for (float passed = 0; passed < boostTime && body; passed += Time::FixedStep) {
        body->PushBy(push * Time::FixedStep);
        co_await FixedStep();
    }
    std::erase_if(ActiveBoosters, [&](const BoosterData& boosted) {
        return !boosted.RigidObject || boosted.RigidObject.Get() == body.Get();
    });
}

}  // namespace vexa
