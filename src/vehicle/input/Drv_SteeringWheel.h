#pragma once

#include "core/UseEngine.h"
#include "engine/input/Input.h"

namespace vexa {

// A wheel on the screen: the finger that went down on it turns it sideways, and it swings back when let go.
class Drv_SteeringWheel : public Component {
public:
    Ref<Object> Picture;        // turns; this object itself stays as it is, to measure the finger by
    float Lock = 110;           // canvas units that a finger moves from the middle to full left or right
    float LargestAngle = 100;   // degrees that the picture turns meanwhile
    float ReturnPerSecond = 5;  // speed of its swing back: at 1, the way from full left or right takes a second

    // How far the fingers turn the wheel now: -1 is full left, 1 full right.
    float Steer(std::span<const Touch> touches);
    bool IsHeld() const { return _isHeld; }

    static void Describe(auto& type) {
        type.Field("Picture", &Drv_SteeringWheel::Picture);
        type.Field("Lock", &Drv_SteeringWheel::Lock);
        type.Field("LargestAngle", &Drv_SteeringWheel::LargestAngle);
        type.Field("ReturnPerSecond", &Drv_SteeringWheel::ReturnPerSecond);
    }

private:
    float _turn = 0;
    bool _isHeld = false;
};

}  // namespace vexa
