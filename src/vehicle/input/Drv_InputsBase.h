#pragma once

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Turns a device into samples for a car, one in each physics step.
class Drv_InputsBase : public Component {
public:
    float gasInput = 0;
    float brakeInput = 0;
    float steerInput = 0;
    float boostInput = 1;

    // When a finger last lay on a driving button: keys that aren't held leave the car to it.
    static inline double LastTouch = -1;
    static inline float TouchedBoost = 1;  // the BoostInput that the finger asked for

    // The brake always goes in as 0: cars slow down by sliding.
    void UpdateLocal(Drv_CarControllerV3& car);
};

}  // namespace vexa
