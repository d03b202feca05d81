#include "race/display/DrivingHints.h"

#include <cmath>

#include "player/StatsManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<DrivingHints> registered("DrivingHints");

static constexpr float BeatsPerSecond = 1.6f, BeatSize = 0.2f;
static constexpr float Steered = 0.3f;  // of the full lock

static void Beat(Object& object, bool on) {
    const float beat = on ? std::fabs(std::sin(Time::Now() * BeatsPerSecond * Pi)) : 0;
    object.SetLocalScale(Vector3::One * (1 + BeatSize * beat));
}

void DrivingHints::OnEnabled() {
    const StatsManager& stats = StatsManager::Instance();
    _teachesLeft = _teachesRight = stats.Record() && !stats.IsCompleted("FirstTutorialRaceFinished");
    _teachesBoost = stats.Record() && !stats.IsCompleted("SecondTutorialRaceFinished") &&
                    !stats.IsCompleted("TutorialBoostActivated");
    ShowBolts(false);
}

void DrivingHints::ShowBolts(bool on) {
    for (const Ref<Object>& bolt : Bolts) Beat(*bolt, on);
    for (const Ref<Object>& note : BoltNotes) note->SetActive(on);
}

void DrivingHints::OnFrame() {
    if (!_teachesLeft && !_teachesRight && !_teachesBoost) return;
    if (!_car)
        for (Drv_CarControllerV3* car : World::Instance().FindAll<Drv_CarControllerV3>())
            if (car->IsLocal) _car = car;
    if (!_car || !_car->canControl()) return;

    const float steering = _car->Inputs().Get().SteerInput;
    if (_teachesLeft) Beat(*Left, _teachesLeft = steering > -Steered);
    if (_teachesRight) Beat(*Right, _teachesRight = steering < Steered);
    if (!_teachesBoost) return;
    _teachesBoost = !_car->Boost.IsBoosting();
    ShowBolts(_teachesBoost && _car->Boost.NoSState() == NosState::Ready);
}

}  // namespace vexa
