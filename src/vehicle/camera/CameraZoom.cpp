#include "vehicle/camera/CameraZoom.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<CameraZoom> registered("CameraZoom");

void CameraZoom::Setup(Drv_CarControllerV3& playerCar) {
    _camera = Owner().Get<Camera>();
    if (!_camera) _camera = World::Instance().FindFirst<Camera>();
    _car = &playerCar;
}

void CameraZoom::OnStart() {
    if (auto* car = Owner().GetInParents<Drv_CarControllerV3>()) Setup(*car);
}

void CameraZoom::OnFrame() {
    if (!_camera || !_car || _change.IsRunning()) return;
    const float wanted = Lerp(inspMinFov, inspMaxFov, _car->speed() / _car->Engine.maxspeed);
    _camera->FieldOfView = Lerp(_camera->FieldOfView, wanted, Time::Delta() * inspZoomSpeed / inspZoomDuration);
}

void CameraZoom::ChangeFoV(float duration, float value) {
    Stop(_change);
    _change = Start(ChangeOverTime(duration, value));
}

// Changes the main camera, which needn't be `_camera`. It is looked up in each frame, because another camera may have
// become the main one, or none may be left. After the change, `_camera` follows the car's speed again.
Routine CameraZoom::ChangeOverTime(float duration, float value) {
    Camera* camera = Camera::Main();
    const float from = camera ? camera->FieldOfView : value;
    for (float passed = 0; passed < duration;) {
        passed = std::min(passed + Time::Delta(), duration);
        if (camera = Camera::Main(); camera) camera->FieldOfView = from + (value - from) * passed / duration;
        co_await NextFrame();
    }
}

}  // namespace vexa
