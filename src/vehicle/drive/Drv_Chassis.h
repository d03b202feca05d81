#pragma once

#include "core/UseEngine.h"
#include "engine/physics/Physics.h"

namespace vexa {

class Drv_CarControllerV3;

// The visible body of a car. The body of the player's car sways on springs under acceleration; the colliders stay fixed
// to the car.
class Drv_Chassis : public Component {
public:
    float ChassisJointMaxZRotation = 3;  // degrees of roll

    // Called when a body has been put under this object. Takes over the body's colliders. If this is the player's car,
    // its body sways from then on, but not in a preview.
    void MyStart(bool previewCar);
    // Called in each frame for the player's car.
    void MyUpdate();
    // Dips the body towards the obstacle that the car has hit. `lost` is the speed that the car has lost by the hit,
    // along the car's axes.
    void Jolt(Vector3 lost);
    // Shows or hides the car. While it is hidden, no force moves it.
    void SetPlayerCarVisible(bool visible);
    bool IsVisible() const { return _isVisible; }

    static void Describe(auto& type) { type.Field("ChassisJointMaxZRotation", &Drv_Chassis::ChassisJointMaxZRotation); }

private:
    // How far the body leans in one direction, and how fast that changes.
    struct Sway {
        float Angle = 0, Rate = 0;  // degrees; degrees a second
        // Swings on for some seconds. `rest` is the angle at which the springs would come to rest now.
        void Swing(float rest, float seconds);
    };
    void TakeColliders();

    Ref<Drv_CarControllerV3> _car;
    Vector3 _lastVelocity;  // metres a second
    Vector3 _pull;          // smoothed acceleration along the car's axes, in m/s2
    Sway _roll, _pitch;
    bool _isVisible = true;
    bool _sways = false;
};

}  // namespace vexa
