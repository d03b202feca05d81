#include "vehicle/CarLights.h"

#include "vehicle/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarLights> registered("CarLights");

static constexpr float Braking = 3.5f;    // metres a second squared
static constexpr float HoldTime = 0.15f;  // seconds that a brake light stays on at least

void CarLights::OnCreated() { _car = Owner().GetInParents<Drv_CarControllerV3>(); }

void CarLights::OnFrame() {
    const float time = Time::Delta();
    if (!TailLamps || time <= 0) return;
    const float speed = _car ? _car->LocalVelocity().Z : 0;
    _held = (_lastSpeed - speed) / time > Braking ? HoldTime : _held - time;
    _lastSpeed = speed;
    _brightness = MoveTowards(_brightness, _held > 0 ? 1 : Resting, time * 8);
    TailLamps->Tint = Color{1, 1, 1, 1} * _brightness;
    TailLamps->Tint.A = 1;
}

}  // namespace vexa
