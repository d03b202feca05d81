#include "vehicle/input/Drv_MobileButtons.h"

#include <algorithm>

#include "core/values/EnvironmentSettings.h"
#include "core/widgets/KeyFocus.h"
#include "engine/base/Preferences.h"

namespace vexa {

static RegisterComponent<Drv_MobileButtons> registered("Drv_MobileButtons");

static constexpr const char* SteeringKey = "Steering";
static constexpr int ByButtons = 0, ByAccelerometer = 1, ByWheel = 2;  // values of ChosenController
// While a steering button is held, its input grows from 0 to 1. This is the growth in a second: full steering is
// reached after a third of a second.
static constexpr float SteerSpeed = 3;

void Drv_MobileButtons::OnEnabled() {
    KeyFocus::LeaveKeysTo(*this);  // the arrow keys steer now, instead of moving from button to button
    ShowChosenSteering();
    _spawnedListener = Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3& car) {
        if (car.IsLocal) RefreshCars();
    });
    RefreshCars();
}

void Drv_MobileButtons::OnDisabled() { Drv_CarControllerV3::OnDrvPlayerSpawned.Remove(_spawnedListener); }

void Drv_MobileButtons::RefreshCars() {
    _carControllers.clear();
    for (Drv_CarControllerV3* car : World::Instance().FindAll<Drv_CarControllerV3>()) _carControllers.push_back(car);
    const Drv_CarControllerV3* car = MyCarController();
    if (!car || !LeftNOSButton || !RightNOSButton) return;
    const bool hasBoost = car->Boost.useNOS();
    LeftNOSButton->Owner().SetActive(hasBoost);
    RightNOSButton->Owner().SetActive(hasBoost);
}

Drv_CarControllerV3* Drv_MobileButtons::MyCarController() {
    if (!_myCarController)
        for (const Ref<Drv_CarControllerV3>& car : _carControllers)
            if (car && car->canControl() && car->IsLocal) _myCarController = car;
    return _myCarController;
}

void Drv_MobileButtons::ChangeController(int index) {
    if (index < ByButtons || index > ByWheel) return;
    Drv_Settings& settings = Drv_Settings::Instance();
    settings.useAccelerometerForSteering = index == ByAccelerometer;
    settings.useSteeringWheelForSteering = index == ByWheel;
    Preferences::Set(SteeringKey, index);
}

int Drv_MobileButtons::ChosenController() { return Preferences::GetInt(SteeringKey); }

void Drv_MobileButtons::ShowChosenSteering() {
    if (!Wheel) return;
    const bool showsWheel = ChosenController() == ByWheel;
    Wheel->Owner().SetActive(showsWheel);
    for (const Ref<Drv_UIController>& button : {LeftButton, RightButton})
        if (button) button->Owner().SetActive(!showsWheel);
}

void Drv_MobileButtons::PressButtons(std::span<const Touch> touches) {
    for (const Ref<Drv_UIController>& button : {RightButton, LeftButton, LeftNOSButton, RightNOSButton})
        if (button && button->IsActive()) button->SetPressing(button->IsTouched(touches));
}

void Drv_MobileButtons::OnFrame() {
    if (Time::Delta() <= 0) return;  // a tap in a pause doesn't boost afterwards
    const Drv_CarControllerV3* car = MyCarController();
    const bool isBoostReady = car && car->Boost.NoSState() == NosState::Ready;
    for (const Ref<Drv_UIController>& button : {LeftNOSButton, RightNOSButton})
        if (button) button->SetInteractable(isBoostReady);
    for (const Touch& touch : Input::Touches())
        for (const Ref<Drv_UIController>& button : {LeftNOSButton, RightNOSButton})
            if (touch.Phase == TouchPhase::Began && button && button->IsActive())
                _hasTappedBoost |= button->IsTouched({&touch, 1});
}

void Drv_MobileButtons::OnFixedStep() {
    const bool hasTapped = _hasTappedBoost;  // true even if the finger has left the button since
    _hasTappedBoost = false;
    Drv_CarControllerV3* car = MyCarController();
    const std::vector<Touch>& all = Input::Touches();
    const std::span<const Touch> touches(all.data(), std::min(all.size(), static_cast<std::size_t>(MaxTouches)));
    PressButtons(touches);
    if (car && car->AIController()) return;  // the computer drives the player's car

    const auto isPressed = [](const Ref<Drv_UIController>& button) { return button && button->Pressing(); };
    const auto steer = [&](float input, const Ref<Drv_UIController>& button) {
        return isPressed(button) ? Clamp01(input + Time::Delta() * SteerSpeed) : 0.0f;
    };
    _rightInput = steer(_rightInput, RightButton);
    _leftInput = steer(_leftInput, LeftButton);
    const float wheel = Wheel && Wheel->IsActive() ? Wheel->Steer(touches) : 0;
    const bool wantsBoost = hasTapped || isPressed(LeftNOSButton) || isPressed(RightNOSButton);

    // On a computer, the keys drive as long as no finger lies on a button or the wheel.
    const bool isSteering = _rightInput > 0 || _leftInput > 0 || wheel != 0 || (Wheel && Wheel->IsHeld());
    const bool isTouched = isSteering || wantsBoost;
    const bool doKeysDrive = !isTouched && Drv_Settings::Instance().controllerType == ControllerType::Keyboard;
    if (!car || doKeysDrive) return;

    gasInput = EnvironmentSettings::Active().DisablePermanentGas ? 0 : 1;
    const bool canBoost = car->Boost.useNOS() && car->Boost.NoSState() == NosState::Ready;
    boostInput = wantsBoost && canBoost ? Drv_CarInputControls::BoostPressed : Drv_CarInputControls::BoostReleased;
    steerInput = _rightInput - _leftInput + wheel;
    // The player may also steer by keys and boost with a finger. For this, Drv_KeyboardInputs must know when a finger
    // last touched the controls, and whether it asked for a boost.
    if (isTouched) {
        LastTouch = Time::Now();
        TouchedBoost = boostInput;
    }
    UpdateLocal(*car);
}

}  // namespace vexa
