#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Keeps a car on its wheels. A hit tips it easily, and nobody wants to lie on the roof for seconds.
class CarBalance {
public:
    explicit CarBalance(Drv_CarControllerV3& car) : _car(car) {}

    // Both are called in each step.
    void CatchFromTipping();     // turns the car back while it tips
    void ResetWhenRolledOver();  // puts it back on its wheels when it lies on its side or roof all the same

    bool IsUpSideDown() const;

private:
    void HoldDown();  // keeps another car's push from lifting this car
    // Turns the car back when it leans too far: its roof should point to `upright`. `safeCosine` is the cosine of the
    // angle up to which it may lean.
    void TurnUpright(Vector3 upright, float safeCosine);

    Drv_CarControllerV3& _car;
    float _lainFor = 0;  // seconds on its side or roof, added up since the car was last put back
};

}  // namespace vexa
