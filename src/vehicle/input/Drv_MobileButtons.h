#pragma once

#include "vehicle/input/Drv_InputsBase.h"
#include "vehicle/input/Drv_SteeringWheel.h"
#include "vehicle/input/Drv_UIController.h"

namespace vexa {

// Lets the player drive his car with his fingers on the screen. There is a button to steer left and one to steer right.
// Two more buttons both start the boost, so that there is one near each thumb. The player may choose a steering wheel
// in place of the two steering buttons.
class Drv_MobileButtons : public Drv_InputsBase {
public:
    Ref<Drv_UIController> LeftButton, RightButton;
    Ref<Drv_UIController> LeftNOSButton, RightNOSButton;
    Ref<Drv_SteeringWheel> Wheel;
    int MaxTouches = 3;  // fingers that count

    Drv_CarControllerV3* MyCarController();
    // 0: buttons, 1: accelerometer (not offered yet), 2: steering wheel. Kept for the next races.
    static void ChangeController(int index);
    static int ChosenController();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFixedStep() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using M = Drv_MobileButtons;
        type.Field("LeftButton", &M::LeftButton);
        type.Field("RightButton", &M::RightButton);
        type.Field("LeftNOSButton", &M::LeftNOSButton);
        type.Field("RightNOSButton", &M::RightNOSButton);
        type.Field("Wheel", &M::Wheel);
        type.Field("MaxTouches", &M::MaxTouches);
    }

private:
    void RefreshCars();
    void ShowChosenSteering();
    void PressButtons(std::span<const Touch> touches);

    std::vector<Ref<Drv_CarControllerV3>> _carControllers;  // of all cars in the race; one of them is the player's
    Ref<Drv_CarControllerV3> _myCarController;
    float _leftInput = 0, _rightInput = 0;  // how far each button steers, 0..1
    // True when a finger has touched a boost button since the last physics step, even if it has already left the
    // button.
    bool _hasTappedBoost = false;
    int _spawnedListener = 0;  // by this number, OnDisabled removes the listener from OnDrvPlayerSpawned
};

}  // namespace vexa
