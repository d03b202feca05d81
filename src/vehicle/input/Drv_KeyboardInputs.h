#pragma once

#include "vehicle/input/Drv_InputsBase.h"

namespace vexa {

// Drives the car on the same object by keys.
class Drv_KeyboardInputs : public Drv_InputsBase {
public:
    static bool IsAnyHeld(const std::vector<std::string>& keys);

    void OnFixedStep() override;
    void OnFrame() override;

private:
    // True when a boost key was pressed since the last physics step, even if it was released again.
    bool _hasTappedBoost = false;
    Ref<Drv_CarControllerV3> _myCarController;
};

}  // namespace vexa
