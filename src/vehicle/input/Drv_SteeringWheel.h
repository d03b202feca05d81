#pragma once

#include "core/UseEngine.h"
#include "engine/input/Input.h"

namespace vexa {

// A steering wheel on the screen. A finger that touches it turns it by moving left or right. When the finger is lifted,
// the wheel swings back to the middle.
class Drv_SteeringWheel : public Component {
public:
    Ref<Object> Picture;        // what turns on the screen
    float Lock = 110;           // how far the finger moves until the wheel is at full left or right, in canvas units
    float LargestAngle = 100;   // how far the picture is turned at full left or right, in degrees
    float ReturnPerSecond = 5;  // how fast it swings back: with 5, the whole way takes a fifth of a second

    // Called in each frame: turns the wheel, and returns how far it is turned. -1 is full left, 1 full right.
    float Steer(std::span<const Touch> touches);
    bool IsHeld() const { return _isHeld; }

    static void Describe(auto& type) {
        type.Field("Picture", &Drv_SteeringWheel::Picture);
        type.Field("Lock", &Drv_SteeringWheel::Lock);
        type.Field("LargestAngle", &Drv_SteeringWheel::LargestAngle);
        type.Field("ReturnPerSecond", &Drv_SteeringWheel::ReturnPerSecond);
    }

private:
    float _turn = 0;  // as Steer returns it
    bool _isHeld = false;
};

}  // namespace vexa
