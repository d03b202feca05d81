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

// Moves the car aside without turning it: the steering stays its driver's.
Routine ForkNose::LeadPast(Ref<Drv_CarControllerV3> car) {
    constexpr float Hardest = 0.6f;  // metres a second, in each step
    const Vector3 tip = Owner().Position(), ahead = Owner().Forward(), right = Owner().Right();
    while (car) {
        Body& body = car->rigid();
        const Vector3 way = tip - body.StepPosition(), velocity = body.Velocity();
        const float distance = Dot(way, ahead), pace = Dot(velocity, ahead);
        if (distance <= 0 || pace <= 1) co_return;
        const float slides = Dot(velocity, right), from = -Dot(way, right);  // metres to the right of the tip
        const float passes = from + slides * distance / pace;
        if (std::abs(passes) < Clearance) {
            const float wanted = (std::copysign(Clearance, passes) - from) * pace / distance;
            body.SetVelocity(velocity + right * std::clamp(wanted - slides, -Hardest, Hardest));
        }
        co_await FixedStep();
    }
}

}  // namespace vexa
