#include "vehicle/input/Drv_KeyboardInputs.h"

#include <algorithm>
#include <utility>

#include "core/values/EnvironmentSettings.h"

namespace vexa {

static RegisterComponent<Drv_KeyboardInputs> registered("Drv_KeyboardInputs");

// How much steerInput changes in a second while a key is held. The wheels are turned as far as they go when steerInput
// is 1 or -1.
static constexpr float KeySteerSpeed = 3, SemiArcadeSteerSpeed = 1.4f;

bool Drv_KeyboardInputs::IsAnyHeld(const std::vector<std::string>& keys) {
    return std::any_of(keys.begin(), keys.end(), [](const std::string& key) { return Input::IsHeld(KeyByName(key)); });
}

void Drv_KeyboardInputs::OnFrame() {
    if (Time::Delta() <= 0) return;  // a key that is pressed in a pause doesn't boost afterwards
    for (const std::string& key : Drv_Settings::Instance().boostKB) _hasTappedBoost |= Input::WentDown(KeyByName(key));
}

void Drv_KeyboardInputs::OnFixedStep() {
    const bool hasTapped = std::exchange(_hasTappedBoost, false);
    if (!_myCarController) _myCarController = Owner().Get<Drv_CarControllerV3>();
    Drv_CarControllerV3* car = _myCarController;
    const Drv_Settings& settings = Drv_Settings::Instance();
    if (!car || !car->canControl() || !car->IsLocal || car->AIController() ||
        settings.controllerType != ControllerType::Keyboard)
        return;
    gasInput = !EnvironmentSettings::Active().DisablePermanentGas || IsAnyHeld(settings.gas) ? 1 : 0;
    // useNOS only asks whether the car has a boost.
    const bool canBoost = car->Boost.useNOS() && car->Boost.NoSState() == NosState::Ready;
    boostInput = canBoost && (hasTapped || IsAnyHeld(settings.boostKB)) ? Drv_CarInputControls::BoostPressed
                                                                        : Drv_CarInputControls::BoostReleased;

    const float ramp =
        Time::Delta() * (car->Steering.CarDriving == DrivingStyle::SemiArcade ? SemiArcadeSteerSpeed : KeySteerSpeed);
    if (IsAnyHeld(settings.steerRight))
        steerInput = std::min(1.0f, std::max(steerInput, 0.0f) + ramp);
    else if (IsAnyHeld(settings.steerLeft))
        steerInput = std::max(-1.0f, std::min(steerInput, 0.0f) - ramp);
    else
        steerInput = 0;

    // While a finger lies on the driving buttons, Drv_MobileButtons drives the car, unless a key steers or boosts.
    const bool isTouched = Time::Now() - LastTouch < 0.1;
    const bool doesKeySteerOrBoost = steerInput != 0 || boostInput > Drv_CarInputControls::BoostReleased;
    if (isTouched && !doesKeySteerOrBoost) return;
    // The player may steer by keys and boost with a finger.
    if (isTouched) boostInput = std::max(boostInput, TouchedBoost);
    UpdateLocal(*car);
}

}  // namespace vexa
