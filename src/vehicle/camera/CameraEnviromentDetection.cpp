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

// While something hides the car, the camera's height, its nearness to the car and its pitch grow. On the way back each
// of them shrinks until it is `home` again. `planned` runs ahead of the camera's `current` value. It sinks as long as
// one of the two is more than a step above `home`, so it may fall below that: this pulls the camera faster.
static float StepBack(float current, float planned, float step, float home) {
    const bool isStillAbove = current - step > home || planned - step > home;
    return isStillAbove ? planned - step : home;
}

void CameraEnviromentDetection::OnFixedStep() {
    if (!_initialized || !Follow || Follow->Targets.empty() || !Follow->Targets[0].What) return;
    const Vector3 car = Follow->Targets[0].What->Position();
    const Vector3 eye = Follow->PlannedPosition();
    IsHit = IsRaycastHit(car + CloserStartRayPositionChange, eye + CloserDistance);
    if (IsHit && !_isAway) MyStart();  // reads the camera's place anew: the track may have moved it
    _isAway |= IsHit;
    if (!_isAway) return;
    const bool isWayBackBlocked = !IsHit && IsRaycastHit(car + ReturnStartRayPositionChange, eye + ReturnDistance);
    if (isWayBackBlocked) return;
    const Vector3 angles = Follow->Owner().LocalRotation().EulerAngles();
    if (IsHit)
        PlanAway(angles.X);
    else
        PlanReturn(angles.X);
    MoveToPlan(angles);
    // The pitch doesn't count: in a race the camera looks at its target, and finds its own.
    _isAway = IsHit || Distance(Follow->Offset, _defaultOffset) > 0.01f;
}

// Up and towards the car, until nothing hides it.
void CameraEnviromentDetection::PlanAway(float pitch) {
    const float move = MoveSpeed * Time::Delta(), turn = RotationSpeed * Time::Delta();
    _nextPosition.Y += move;
    _nextPosition.Z += move;
    _nextRotation.X = pitch + turn < MaxXRotation ? _nextRotation.X + turn : MaxXRotation;
}

void CameraEnviromentDetection::PlanReturn(float pitch) {
    const float move = MoveSpeed * Time::Delta(), turn = RotationSpeed * Time::Delta();
    _nextPosition.Y = StepBack(Follow->Offset.Y, _nextPosition.Y, move, _defaultOffset.Y);
    _nextPosition.Z = StepBack(Follow->Offset.Z, _nextPosition.Z, move, _defaultOffset.Z);
    _nextRotation.X = StepBack(pitch, _nextRotation.X, turn, _defaultRotation.X);
}

void CameraEnviromentDetection::MoveToPlan(Vector3 angles) {
    const float blend = LerpTime * Time::Delta();
    Follow->Offset.Y = Lerp(Follow->Offset.Y, _nextPosition.Y, blend);
    Follow->Offset.Z = Lerp(Follow->Offset.Z, _nextPosition.Z, blend);
    // A camera that looks at its target finds its own angle.
    if (Follow->TurnsWithTarget) return;
    Follow->Owner().SetLocalRotation(Quaternion::Euler(Lerp(angles, _nextRotation, blend)));
}

}  // namespace vexa
