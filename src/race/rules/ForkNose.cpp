#include "race/rules/ForkNose.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Collider.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<ForkNose> registered("ForkNose");

void ForkNose::OnTriggerEntered(Collider& other) {
    Body* body = other.AttachedBody();
    if (auto* car = body ? body->Owner().Get<Drv_CarControllerV3>() : nullptr) Start(LeadPast(car));
}

// Moves the car aside without turning it: the steering stays its driver's. Positions count from the tip where the
// road forks: `behind` it along the road, and `aside` to its right.
Routine ForkNose::LeadPast(Ref<Drv_CarControllerV3> car) {
    constexpr float Hardest = 0.6f;  // metres a second: how much a push may change the speed in each step
    const Vector3 tip = Owner().Position(), forward = Owner().Forward(), right = Owner().Right();
    while (car) {
        Body& body = car->rigid();
        const Vector3 fromTip = body.StepPosition() - tip, velocity = body.Velocity();
        const float behind = -Dot(fromTip, forward), forwardSpeed = Dot(velocity, forward);
        if (behind <= 0 || forwardSpeed <= 1) co_return;
        const float seconds = behind / forwardSpeed;  // until the car is beside the tip
        const float aside = Dot(fromTip, right), sideSpeed = Dot(velocity, right);
        const float asideThen = aside + sideSpeed * seconds;
        if (std::abs(asideThen) < Clearance) {
            const float wantedSpeed = (std::copysign(Clearance, asideThen) - aside) / seconds;
            body.SetVelocity(velocity + right * std::clamp(wantedSpeed - sideSpeed, -Hardest, Hardest));
        }
        co_await FixedStep();
    }
}

}  // namespace vexa
