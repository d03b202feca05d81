#pragma once

#include "vehicle/input/Drv_InputsBase.h"

namespace vexa {

// Drives the car on the same object by keys.
class Drv_KeyboardInputs : public Drv_InputsBase {
public:
    void OnFixedStep() override;

private:
    Ref<Drv_CarControllerV3> _myCarController;
};

}  // namespace vexa
