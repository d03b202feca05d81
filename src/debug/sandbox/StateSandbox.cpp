/*
 * Runs the free drive on a test ground: it builds the player's car, points the camera at it and
 * updates the displays. InitializeState has to come first, since the race and the callbacks it
 * stores are used by the keys and the pause menu. Each change of car goes through BuildPlayerCar,
 * which keeps the camera, the shown name and the race pointed at the current car.
 */
#include "debug/sandbox/StateSandbox.h"

#include <fmt/format.h>

#include <algorithm>

#include "debug/sandbox/SandboxController.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/input/Input.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "race/display/Drv_DashboardInputs.h"
#include "vehicle/camera/CameraZoom.h"

namespace vexa {

static RegisterComponent<StateSandbox> registered("StateSandbox");
static RegisterCall<&StateSandbox::OnExitClicked> exits("StateSandbox.OnExitClicked");
static RegisterCall<&StateSandbox::OnPauseClicked> pauses("StateSandbox.OnPauseClicked");
static RegisterCall<&StateSandbox::OnNextCarClicked> nextCar("StateSandbox.OnNextCarClicked");

// The car is dropped from here; test grounds stand a little below.
static constexpr Vector3 DropPoint{0, 40, 0};

void StateSandbox::InitializeState(SandboxController& controller, std::shared_ptr<RaceObject> activeRace,
                                   RaceAction onRaceCancelled, RaceAction onRaceRestart) {
    _sandboxController = &controller;
    // The sandbox may start without a race. An empty one takes its place, so that the code below
    // and the pause menu have one to work with.
    _activeRace = activeRace ? std::move(activeRace) : std::make_shared<RaceObject>();
    _onRaceCancelled = std::move(onRaceCancelled);
    _onRaceRestart = std::move(onRaceRestart);
    _started = Time::Now();
    // The car chosen in the garage. When nobody is signed in, the race's car.
    const CarValues* selected =
        PlayerData::Self ? &PlayerData::Self->PlayerBuilds.ActiveCar() : _activeRace->Player.SelectedCar;
    // If neither source gives a car, the first of the catalog is used, which therefore needs at
    // least one.
    BuildPlayerCar(selected ? *selected : *MasterCatalog::AllCars().front(), DropPoint, 0);
}

void StateSandbox::BuildPlayerCar(const CarValues& values, Vector3 position, float heading) {
    // The address is kept, not a copy: OnNextCarClicked looks for this very pointer in the
    // catalog. The values must therefore live as long as the car is driven.
    _values = &values;
    PlayerCar& car = PlayableCarBuilder::BuildPlayerCar(values);
    car.Owner().SetPlace(position, Quaternion::Euler(0, heading, 0));
    car.drv()->SetCanControl(true);
    if (FollowCamera* camera = FollowCamera::Main()) {
        // Without this, the camera would keep the previous car among its targets after a change.
        camera->Targets.clear();
        camera->AddTarget(car.Owner());
        if (auto* zoom = camera->Owner().Get<CameraZoom>()) zoom->Setup(*car.drv());
    }
    if (inspCarName) inspCarName->Value = values.Name();
    _playerCar = &car;
    _activeRace->Player.PlayerCar = &car;  // the pause menu tunes it
}

void StateSandbox::OnStateActivated() {
    StateBase::OnStateActivated();
    SetUIVisible(true);
}

void StateSandbox::UpdateState() {
    // Counts from InitializeState; changing the car doesn't reset it.
    if (inspStopwatch) inspStopwatch->Value = fmt::format("{:.2f}", Time::Now() - _started);
    if (inspSpeed && _playerCar)
        inspSpeed->Value = fmt::format("{:.0f}", _playerCar->drv()->speed() * Drv_DashboardInputs::ShownSpeedFactor);
    if (Input::WentDown(Key::C)) OnNextCarClicked();
    if (Input::WentDown(Key::R)) _onRaceRestart(_activeRace);
    if (Input::WentDown(Key::P)) OnPauseClicked();
}

void StateSandbox::OnExitClicked() {
    if (_sandboxController) _sandboxController->ExitSandbox();
}

void StateSandbox::OnPauseClicked() {
    if (!StatePaused || !_sandboxController) return;
    // The pause menu gets its callbacks before it becomes active. The last one brings back the
    // display that is hidden here.
    StatePaused->InitializeState(_activeRace, _onRaceRestart, _onRaceCancelled, [this] { SetUIVisible(true); });
    SetUIVisible(false);
    _sandboxController->SetActiveState(StatePaused);
}

void StateSandbox::ChangeCar(const CarValues& values, Vector3 position, float heading) {
    // The old car goes first, because the new one may be put almost exactly where it stands.
    if (_playerCar) _playerCar->Owner().DestroyNow();
    BuildPlayerCar(values, position, heading);
}

void StateSandbox::OnNextCarClicked() {
    if (!_playerCar) return;
    const std::vector<const CarValues*>& cars = MasterCatalog::AllCars();
    // After the last car comes the first again: with three cars, the third leads to end() and so
    // to index 0. Values that aren't in the catalog also lead to the first.
    auto next = std::find(cars.begin(), cars.end(), _values);
    if (next != cars.end()) ++next;
    if (next == cars.end()) next = cars.begin();
    const Object& before = _playerCar->Owner();
    // The next car is dropped from a little higher, so that its wheels don't stick in the ground.
    constexpr Vector3 Above{0, 0.6f, 0};  // metres
    // Position, heading and velocity are read before ChangeCar, which destroys the car that
    // `before` refers to. Only the heading is taken from the rotation, so a car that lies on its
    // roof is replaced by an upright one.
    const Vector3 position = before.Position() + Above;
    const float heading = before.Rotation().EulerAngles().Y;
    const Vector3 velocity = _playerCar->drv()->rigid().Velocity();
    ChangeCar(**next, position, heading);
    // `_playerCar` is the new car by now; it drives on at the old one's velocity instead of
    // starting from rest.
    _playerCar->drv()->rigid().SetVelocity(velocity);
}

}  // namespace vexa
