#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/physics/Physics.h"

namespace vexa {

// Lifts the follow camera over scenery that hides the car, and brings it back when the view is clear. One ray from the
// car to the camera's planned place finds what hides it ("Closer"), another one whether the camera may return.
class CameraEnviromentDetection : public Component {
public:
    Ref<FollowCamera> Follow;
    float MoveSpeed = 15;     // metres a second
    float RotationSpeed = 8;  // degrees a second
    float LerpTime = 1;       // no time, but how quickly the camera reaches its planned place
    float MaxXRotation = 90;  // degrees
    std::vector<std::string> HitLayer{"Default", "Scenery"};  // what counts as an obstacle
    // Where the two rays start, counted from the car.
    Vector3 CloserStartRayPositionChange{0, 5, 0}, ReturnStartRayPositionChange{0, 3, 0};
    // Where they end, counted from the camera's planned place.
    Vector3 CloserDistance, ReturnDistance;
    bool IsHit = false;  // something hides the car

    // Takes the camera's present place as the usual one.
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

    Vector3 _defaultOffset, _defaultRotation;  // the camera's usual place, seen from the car
    Vector3 _nextPosition, _nextRotation;      // where it is to go: an offset and angles like the usual ones
    LayerMask _layers = 0;
    bool _initialized = false;
    bool _isAway = false;  // true while the camera isn't in its usual place
};

}  // namespace vexa
