#include "spare/vehicle/SimpleCameraFollow.h"

namespace vexa {

static RegisterComponent<SimpleCameraFollow> registered("SimpleCameraFollow");

void SimpleCameraFollow::Init(Object& target) {
    _followTarget = &target;
    _car = target.Get<Drv_CarControllerV3>();
}

void SimpleCameraFollow::SmoothPosition(Object& node, Vector3 from, Vector3 to) {
    node.SetPosition(SmoothDamp(from, to, _velocityCamSmooth, camSmoothDampTime, Time::Delta()));
}

void SimpleCameraFollow::OnLateFrame() {
    Object* rig = Owner().Parent();
    if (!_followTarget || !_car || !rig) return;
    const float pace = Clamp01(_car->speed() / _car->Engine.maxspeed);
    // Time::Delta() is only a small part of a second. So the camera runs far ahead of the car only when focusFactor is
    // large.
    const float ahead = offsetMax * Clamp01(pace * focusFactor * Time::Delta());
    SmoothPosition(*rig, rig->Position(), _followTarget->Position() + _followTarget->Forward() * ahead);
}

}  // namespace vexa
