/*
 * Passes the inputs on with a brake of 0, whatever brakeInput holds.
 */
#include "vehicle/input/Drv_InputsBase.h"

namespace vexa {

void Drv_InputsBase::UpdateLocal(Drv_CarControllerV3& car) {
    constexpr float noBrake = 0;
    car.Inputs().Add(gasInput, boostInput, steerInput, noBrake);
}

}  // namespace vexa
