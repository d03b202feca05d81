/*
 * Moves its object's scale a part of the way towards a target in each physics step, so that a
 * boost's start and end show no jump.
 */
#include "vehicle/effects/DynamicScale.h"

#include <cmath>

#include "core/values/EnvironmentSettings.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<DynamicScale> registered("DynamicScale");

void DynamicScale::OnFixedStep() {
    const Drv_CarControllerV3* car = CarControl;
    if (!car || EnvironmentSettings::Active().DisableDynamicScale) return;
    // With ScaleSize 0.001 at top speed, length is 1.001 and breadth about 0.9995.
    const float length = car->Boost.IsBoosting() ? 1 + ScaleSize * car->speed() / car->Engine.maxspeed : 1;
    const float breadth = std::sqrt(1 / length);  // the volume stays the same
    Owner().SetLocalScale(Lerp(Owner().LocalScale(), Vector3{breadth, breadth, length}, Time::Delta() * SmoothSpeed));
}

}  // namespace vexa
