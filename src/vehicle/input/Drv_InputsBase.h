#pragma once

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Turns keys or touches into samples for a car, one in each physics step.
class Drv_InputsBase : public Component {
public:
    float gasInput = 0;
    float brakeInput = 0;  // unused: the player has no brake, and slows his car down by sliding
    float steerInput = 0;
    float boostInput = Drv_CarInputControls::BoostReleased;

    // The moment at which a finger last lay on a driving button; -1 before the first touch. While a finger lies there,
    // it drives the car, unless a key steers or boosts.
    static inline double LastTouch = -1;
    static inline float TouchedBoost = Drv_CarInputControls::BoostReleased;  // the boostInput that the finger asked for

    // Gives the car these inputs, as one sample.
    void UpdateLocal(Drv_CarControllerV3& car);
};

}  // namespace vexa
