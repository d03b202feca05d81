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
        const float seconds = distanceToTip / forwardSpeed;  // until the car is beside the tip
        // Metres from the tip to the car's middle, to the right: now, and when the car is beside the tip.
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
