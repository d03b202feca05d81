#include "vehicle/input/Drv_InputsBase.h"

namespace vexa {

void Drv_InputsBase::UpdateLocal(Drv_CarControllerV3& car) { car.Inputs().Add(gasInput, boostInput, steerInput, 0); }

}  // namespace vexa
