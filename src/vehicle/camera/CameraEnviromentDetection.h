#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/physics/Physics.h"

namespace vexa {

// Lifts the follow camera over scenery that hides the car, and brings the camera back when the view is clear. For this
// it sends two rays from the car to the camera. The ray called "Closer" finds out whether something hides the car, and
// the ray called "Return" finds out whether the way back is free.
class CameraEnviromentDetection : public Component {
public:
    Ref<FollowCamera> Follow;
    // The camera's next place and pitch are planned first, and the camera then follows the plan.
    float MoveSpeed = 15;     // metres a second by which the planned place moves
    float RotationSpeed = 8;  // degrees a second by which the planned pitch changes
    float LerpTime = 1;       // in spite of its name a speed: the greater, the more quickly the camera follows the plan
    float MaxXRotation = 90;  // degrees by which the camera may look down
    std::vector<std::string> HitLayer{"Default", "Scenery"};  // what counts as an obstacle
    // Where the two rays start, counted from the car.
    Vector3 CloserStartRayPositionChange{0, 5, 0}, ReturnStartRayPositionChange{0, 3, 0};
    // Where the two rays end, counted from the follow camera. Its shaking isn't taken into account.
    Vector3 CloserDistance, ReturnDistance;
    bool IsHit = false;  // something hides the car

    // Notes where the camera is now. This is its usual place, to which it comes back when the view is clear.
    void MyStart();
    bool IsRaycastHit(Vector3 start, Vector3 end) const;

    void OnFixedStep() override;

    static void Describe(auto& type) {
        using C = CameraEnviromentDetection;
        type.Field("Follow", &C::Follow);
        type.Field("MoveSpeed", &C::MoveSpeed);
        type.Field("RotationSpeed", &C::RotationSpeed);
        type.Field("LerpTime", &C::LerpTime);
        type.Field("MaxXRotation", &C::MaxXRotation);
        type.Field("HitLayer", &C::HitLayer);
        type.Field("CloserDistance", &C::CloserDistance);
        type.Field("ReturnDistance", &C::ReturnDistance);
        type.Field("CloserStartRayPositionChange", &C::CloserStartRayPositionChange);
        type.Field("ReturnStartRayPositionChange", &C::ReturnStartRayPositionChange);
    }

private:
    // `pitch` and `angles` are the camera's present ones, in degrees.
    void PlanAway(float pitch);
    void PlanReturn(float pitch);
    void MoveToPlan(Vector3 angles);

    Vector3 _defaultOffset, _defaultRotation;  // the camera's usual place: its offset from the car, and its angles
    Vector3 _nextPosition, _nextRotation;      // the planned place: also an offset from the car, and angles
    LayerMask _layers = 0;
    bool _initialized = false;
    bool _isAway = false;  // true while the camera isn't in its usual place
};

}  // namespace vexa
