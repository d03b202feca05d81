#include "vehicle/camera/CameraEnviromentDetection.h"

namespace vexa {

static RegisterComponent<CameraEnviromentDetection> registered("CameraEnviromentDetection");

void CameraEnviromentDetection::MyStart() {
    if (!Follow) Follow = Owner().Get<FollowCamera>();
    if (!Follow) return;
    _layers = 0;
    for (const std::string& layer : HitLayer) _layers |= 1u << Physics::Layer(layer);
    _defaultOffset = _nextPosition = Follow->Offset;
    _defaultRotation = _nextRotation = Follow->Owner().LocalRotation().EulerAngles();
    _initialized = true;
}

bool CameraEnviromentDetection::IsRaycastHit(Vector3 start, Vector3 end) const {
    return static_cast<bool>(Physics::Ray(start, end - start, Distance(start, end), _layers));
}

// The next planned value on the way down to `home`. As long as the camera itself is above `home`, the plan goes on to
// values below `home`, which pull the camera down faster.
static float StepBack(float current, float planned, float step, float home) {
    return current - step > home || planned - step > home ? planned - step : home;
}

void CameraEnviromentDetection::OnFixedStep() {
    if (!_initialized || !Follow || Follow->Targets.empty() || !Follow->Targets[0].What) return;
    const float move = MoveSpeed * Time::Delta(), turn = RotationSpeed * Time::Delta();
    Object& camera = Follow->Owner();
    const Vector3 angles = camera.LocalRotation().EulerAngles();
    const Vector3 car = Follow->Targets[0].What->Position();
    const Vector3 eye = Follow->PlannedPosition();
    IsHit = IsRaycastHit(car + CloserStartRayPositionChange, eye + CloserDistance);
    if (IsHit && !_isAway) MyStart();  // reads the camera's place anew: the track may have moved it
    _isAway |= IsHit;
    if (!_isAway) return;
    const bool isWayBackBlocked = !IsHit && IsRaycastHit(car + ReturnStartRayPositionChange, eye + ReturnDistance);
    if (isWayBackBlocked) return;
    float pitch = 0;
    if (IsHit) {
        // Up and towards the car, until nothing hides it.
        _nextPosition = {0, _nextPosition.Y + move, _nextPosition.Z + move};
        pitch = angles.X + turn < MaxXRotation ? _nextRotation.X + turn : MaxXRotation;
    } else {
        _nextPosition = {_defaultOffset.X, StepBack(Follow->Offset.Y, _nextPosition.Y, move, _defaultOffset.Y),
                         StepBack(Follow->Offset.Z, _nextPosition.Z, move, _defaultOffset.Z)};
        pitch = StepBack(angles.X, _nextRotation.X, turn, _defaultRotation.X);
    }
    _nextRotation = {pitch, _defaultRotation.Y, _defaultRotation.Z};
    const float blend = LerpTime * Time::Delta();
    // The camera never moves sideways: the plan's X isn't used.
    Follow->Offset.Y = Lerp(Follow->Offset.Y, _nextPosition.Y, blend);
    Follow->Offset.Z = Lerp(Follow->Offset.Z, _nextPosition.Z, blend);
    // A camera that looks at its target finds its own angle.
    if (!Follow->TurnsWithTarget) camera.SetLocalRotation(Quaternion::Euler(Lerp(angles, _nextRotation, blend)));
    _isAway = IsHit || Distance(Follow->Offset, _defaultOffset) > 0.01f;
}

}  // namespace vexa
