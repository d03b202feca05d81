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

// Pushes the car to the side, so that it passes the tip of the nose, where the road forks. The push doesn't turn the
// car: the driver still steers it himself.
Routine ForkNose::LeadPast(Ref<Drv_CarControllerV3> car) {
    constexpr float Hardest = 0.6f;  // metres a second by which one push may change the car's speed to the side
    const Vector3 tip = Owner().Position(), forward = Owner().Forward(), right = Owner().Right();
    while (car) {
        Body& body = car->rigid();
        const Vector3 fromTip = body.StepPosition() - tip, velocity = body.Velocity();
        const float distanceToTip = -Dot(fromTip, forward), forwardSpeed = Dot(velocity, forward);
        if (distanceToTip <= 0 || forwardSpeed <= 1) co_return;
        const float secondsToTip = distanceToTip / forwardSpeed;
        const float sideSpeed = Dot(velocity, right);
        // How many metres the car's middle is to the right of the tip.
        const float asideNow = Dot(fromTip, right);
        const float asideAtTip = asideNow + sideSpeed * secondsToTip;
        if (std::abs(asideAtTip) < Clearance) {
            const float wantedSideSpeed = (std::copysign(Clearance, asideAtTip) - asideNow) / secondsToTip;
            body.SetVelocity(velocity + right * std::clamp(wantedSideSpeed - sideSpeed, -Hardest, Hardest));
        }
        co_await FixedStep();
    }
}

}  // namespace vexa
