/*
 * Freezes a race while its pause menu is open, and leaves the menu by resuming, restarting or
 * cancelling. StopsRace decides whether time and sound are touched at all, both on activation and
 * in EndState, so that the two stay a pair. Each way out calls EndState first and only then its
 * callback, so the next step begins with time running and the volume restored. The rest serves
 * developers, whose controls change the player's car and the physics while the race stands.
 */
#include "race/flow/StatePaused.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Preferences.h"
#include "engine/scene/Call.h"
#include "engine/sound/AudioListener.h"
#include "race/flow/StateRace.h"
#include "services/Analytics.h"
#include "vehicle/assembly/CarValueControl.h"

namespace vexa {

static RegisterComponent<StatePaused> registered("StatePaused");
static RegisterCall<&StatePaused::OnResumeButtonClick> resumes("StatePaused.OnResumeButtonClick");
static RegisterCall<&StatePaused::OnRestartButtonClick> restarts("StatePaused.OnRestartButtonClick");
static RegisterCall<&StatePaused::OnCancelRaceButtonClick> cancels("StatePaused.OnCancelRaceButtonClick");

void StatePaused::OnCreated() {
    SetViewRootVisible(false);
    if (CameraSettingsToggle)
        CameraSettingsToggle->Changed.Add(this, [this](bool on) { OnDevCameraSettingsToggle(on); });
    if (CarSettingsToggle) CarSettingsToggle->Changed.Add(this, [this](bool on) { OnDevCarSettingsToggle(on); });
    if (inspDrivingStyle) inspDrivingStyle->Changed.Add(this, [this](float) { OnDrivingStyleChanged(); });
}

void StatePaused::InitializeState(std::shared_ptr<RaceObject> race, RaceAction onRestartRequested,
                                  RaceAction onCancelRaceRequested, std::function<void()> onResumeRaceRequested) {
    _race = std::move(race);
    _onRestartRequested = std::move(onRestartRequested);
    _onCancelRaceRequested = std::move(onCancelRaceRequested);
    _onResumeRaceRequested = std::move(onResumeRaceRequested);
    // MayLeave is read here and not again, so it has to be set before InitializeState. Without it
    // both buttons are hidden and the player can only resume.
    if (inspMenuButton) inspMenuButton->Owner().SetActive(MayLeave);
    if (inspRestartButton) inspRestartButton->Owner().SetActive(MayLeave && MayRestart());
    PrepareDeveloperPanels();
}

void StatePaused::PrepareDeveloperPanels() {
    if (!Tools) return;
    // The tools need the player's car, because the mass and driving style controls use it without
    // a check.
    Tools->SetActive(EnvironmentSettings::Active().CheatsActive && _race->Player.PlayerCar);
    CameraSettingsToggle->Set(true);
}

// Exactly one of the two panels is active: the camera panel when `on` is true, the tuning panel
// otherwise. The car toggle calls this with the opposite value.
void StatePaused::OnDevCameraSettingsToggle(bool on) {
    CameraAdjust->SetActive(on);
    TunePanel->SetActive(!on);
}
void StatePaused::OnDevCarSettingsToggle(bool on) { OnDevCameraSettingsToggle(!on); }

void StatePaused::OnDrivingStyleChanged() {
    auto& values = *_race->Player.PlayerCar->Owner().Get<CarValueControl>();
    // The slider's value loses its fraction and is then limited to the three styles 0 to 2: 1.7
    // gives 1, and 5 gives 2.
    values.ChangeDrivingStyle(static_cast<DrivingStyle>(std::clamp(static_cast<int>(inspDrivingStyle->Value), 0, 2)));
}

// Looks for a body at the chassis or above it, and falls back to the body of the car. In that case
// both mass sliders change the same body.
Body* StatePaused::ChassisBody() const {
    const Drv_CarControllerV3& car = *_race->Player.PlayerCar->drv();
    Body* body = car.chassis ? car.chassis->GetInParents<Body>() : nullptr;
    return body ? body : &car.rigid();
}

float StatePaused::GetCarMass() const { return _race->Player.PlayerCar->drv()->rigid().Mass; }
float StatePaused::GetCarChassisMass() const { return ChassisBody()->Mass; }
void StatePaused::OnChangeCarMassSlider(float paramMass) { _race->Player.PlayerCar->drv()->rigid().SetMass(paramMass); }
void StatePaused::OnChangeCarChassisMassSlider(float paramMass) { ChassisBody()->SetMass(paramMass); }
// The value is the signed Y component, so its sign gives the direction. It applies to the whole
// physics world, not just to the player's car.
void StatePaused::OnChangeGravitySlider(float paramGravity) { Physics::SetGravity({0, paramGravity, 0}); }

bool StatePaused::StopsRace() const { return _race->BaseData.RaceType != RaceType::Multiplayer; }

// A player could restart each race that he is about to lose. So the released game lets him restart no race, and a
// test version lets him restart a career race only when cheats are on.
bool StatePaused::MayRestart() const {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    const bool isCareer = _race->BaseData.RaceType == RaceType::Championship;
    // In a test version with cheats off, a practice race gives true, but a championship race gives
    // false, since neither side of the last condition holds.
    return StopsRace() && !settings.IsProduction && (!isCareer || settings.CheatsActive);
}

void StatePaused::OnStateActivated() {
    SetViewRootVisible(true);
    if (!StopsRace()) return;
    // Only EndState sets the time going again, so no way out of the menu may skip it.
    Time::SetScale(0);
    AudioListener::SetVolume(0);
}

void StatePaused::EndState() {
    SetViewRootVisible(false);
    if (StopsRace()) {
        Time::SetScale(1);
        // Takes the saved setting instead of a fixed 1, so a player who has turned the sound off
        // doesn't hear it after a pause. 1 is used when nothing has been saved.
        const int usualVolume = Preferences::GetInt(SoundManager::VolumeKey, 1);
        AudioListener::SetVolume(static_cast<float>(usualVolume));
    }
    StateBase::EndState();
}

// `paused` is about the whole program: it goes to the background, or comes back. When it comes back, the main
// controller turns the sound on. But while the pause menu is open, the sound must stay off.
void StatePaused::OnPaused(bool paused) {
    const bool isBack = !paused, isMenuOpen = State == StateActive;
    if (isBack && isMenuOpen && StopsRace()) AudioListener::SetVolume(0);
}

void StatePaused::OnResumeButtonClick() {
    // The back key leads here too. The check keeps the race from being resumed when the menu isn't
    // open.
    if (State != StateActive) {
        LogError("OnResumeButtonClick when StatePaused is not active");
        return;
    }
    EndState();
    _onResumeRaceRequested();
}

void StatePaused::OnRestartButtonClick() {
    if (!StopsRace()) return;  // an online race goes on for the other players
    EndState();
    _onRestartRequested(_race);
}

void StatePaused::OnCancelRaceButtonClick() {
    EndState();
    _onCancelRaceRequested(_race);
    // These are static data and don't belong to this state. After the callback above, nothing here
    // uses the state's own members.
    const StateRaceRuntimeData& data = StateRace::stateRaceRuntimeData;
    Analytics::LogEvent("GAME_LEVEL_CANCELLED", {{"bot_count", data.botCount},
                                                 {"race_duration", static_cast<double>(data.raceDuration)},
                                                 {"average_fps", "NOTDONE"},  // nobody measures it
                                                 {"placement", "DNF"},
                                                 {"Track", data.TrackName}});
}

}  // namespace vexa
