#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_CarControllerV3;

// The visible body of a car. That of the player's car sways on springs under acceleration; the colliders stay fixed to
// the car.
class Drv_Chassis : public Component {
public:
    float ChassisJointMaxZRotation = 3;  // degrees of roll

    // Called once a body stands under this object: takes over its colliders and hangs it on its springs. The body of a
    // preview car doesn't sway.
    void MyStart(bool previewCar);
    // Called in each frame for the player's car.
    void MyUpdate();
    // Dips the body towards what stopped the car. `lost` is the speed that this took, along the car's axes.
    void Jolt(Vector3 lost);
    // A hidden car is also held in its place.
    void SetPlayerCarVisible(bool visible);
    bool IsVisible() const { return _isVisible; }

    static void Describe(auto& type) { type.Field("ChassisJointMaxZRotation", &Drv_Chassis::ChassisJointMaxZRotation); }

private:
    void TakeColliders();

    Ref<Drv_CarControllerV3> _car;
    Vector3 _lastVelocity, _pull;
    float _roll = 0, _rollRate = 0, _pitch = 0, _pitchRate = 0;  // degrees; rates in a second
    bool _isVisible = true;
    bool _sways = false;
};

}  // namespace vexa
