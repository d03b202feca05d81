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

void CameraEnviromentDetection::OnFixedStep() {
    if (!_initialized || !Follow || Follow->Targets.empty() || !Follow->Targets[0].What) return;
    const Vector3 car = Follow->Targets[0].What->Position();
    const Vector3 eye = Follow->PlannedPosition();
    IsHit = IsRaycastHit(car + CloserStartRayPositionChange, eye + CloserDistance);
    // The camera is about to leave its usual place. MyStart notes where that is, so that the camera can return to it.
    if (IsHit && !_isAway) MyStart();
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
    // The camera is back when it has its usual offset. The pitch isn't compared: in a race, FollowCamera sets it.
    _isAway = IsHit || Distance(Follow->Offset, _defaultOffset) > 0.01f;
}

// Up and towards the car, until nothing hides it.
void CameraEnviromentDetection::PlanAway(float pitch) {
    const float move = MoveSpeed * Time::Delta(), turn = RotationSpeed * Time::Delta();
    _nextPosition.Y += move;
    _nextPosition.Z += move;
    const bool canTurnFurther = pitch + turn < MaxXRotation;
    _nextRotation.X = canTurnFurther ? _nextRotation.X + turn : MaxXRotation;
}

// Returns the next planned value on the way back: of the camera's height, its nearness to the car, or its pitch. All
// three have grown while something hid the car, and now sink to their usual values.
static float LowerPlan(float planned, float current, float step, float usual) {
    const bool isPlanAbove = planned - step > usual;
    const bool isCameraAbove = current - step > usual;
    // The camera follows the plan slowly. So the plan sinks until the camera itself has come back, and may sink below
    // the usual value meanwhile: that brings the camera back sooner.
    const bool mustSink = isPlanAbove || isCameraAbove;
    return mustSink ? planned - step : usual;
}

void CameraEnviromentDetection::PlanReturn(float pitch) {
    const float move = MoveSpeed * Time::Delta(), turn = RotationSpeed * Time::Delta();
    _nextPosition.Y = LowerPlan(_nextPosition.Y, Follow->Offset.Y, move, _defaultOffset.Y);
    _nextPosition.Z = LowerPlan(_nextPosition.Z, Follow->Offset.Z, move, _defaultOffset.Z);
    _nextRotation.X = LowerPlan(_nextRotation.X, pitch, turn, _defaultRotation.X);
}

void CameraEnviromentDetection::MoveToPlan(Vector3 angles) {
    const float blend = LerpTime * Time::Delta();
    Follow->Offset.Y = Lerp(Follow->Offset.Y, _nextPosition.Y, blend);
    Follow->Offset.Z = Lerp(Follow->Offset.Z, _nextPosition.Z, blend);
    // A camera that turns with its target gets its angles from FollowCamera.
    if (Follow->TurnsWithTarget) return;
    Follow->Owner().SetLocalRotation(Quaternion::Euler(Lerp(angles, _nextRotation, blend)));
}

}  // namespace vexa
