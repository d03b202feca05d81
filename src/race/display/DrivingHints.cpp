#include "race/display/DrivingHints.h"

#include <cmath>

#include "engine/base/Preferences.h"
#include "player/record/StatsManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<DrivingHints> registered("DrivingHints");

static constexpr float BeatsPerSecond = 1.6f, BeatSize = 0.2f;
static constexpr const char* SlidingLearnt = "SlidingLearnt";
static constexpr float Steered = 0.3f;   // of the full lock
static constexpr float LongestNote = 8;  // seconds in a race: after them the bolts, the boost's buttons, only pulse

static void Beat(Object& object, bool on) {
    const float beat = on ? std::fabs(std::sin(Time::Now() * BeatsPerSecond * Pi)) : 0;
    object.SetLocalScale(Vector3::One * (1 + BeatSize * beat));
}

void DrivingHints::OnEnabled() {
    const StatsManager& stats = StatsManager::Instance();
    _teachesLeft = _teachesRight = stats.Record() && !stats.IsCompleted(StatIds::FIRST_TUTORIAL_RACE_FINISHED);
    _teachesBoost = stats.Record() && !stats.IsCompleted(StatIds::SECOND_TUTORIAL_RACE_FINISHED) &&
                    !stats.IsCompleted(StatIds::TUTORIAL_BOOST_ACTIVATED);
    _teachesSliding = SlideNote && !Preferences::Has(SlidingLearnt);
    _noteShown = 0;
    ShowBolts(false);
}

void DrivingHints::ShowBolts(bool on) {
    for (const Ref<Object>& bolt : Bolts) Beat(*bolt, on);
    if (on) _noteShown += Time::Delta();
    if (BoltNote) BoltNote->SetActive(on && _noteShown < LongestNote);
}

// Only boost of the kind DriftNoS is filled by sliding. When it is full, the player has learnt that.
void DrivingHints::TeachSliding() {
    if (_car->Boost.NoSType() != NosType::DriftNoS) {
        _teachesSliding = false;
        return;
    }
    if (_car->Boost.NoSState() == NosState::Ready) {
        _teachesSliding = false;
        Preferences::Set(SlidingLearnt, 1);
    }
    SlideNote->SetActive(_teachesSliding);
}

void DrivingHints::OnFrame() {
    if (!_teachesLeft && !_teachesRight && !_teachesBoost && !_teachesSliding) return;
    if (!_car)
        for (Drv_CarControllerV3* car : World::Instance().FindAll<Drv_CarControllerV3>())
            if (car->IsLocal) _car = car;
    if (!_car || !_car->canControl()) return;

    if (_teachesSliding) TeachSliding();
    const float steering = _car->Inputs().Get().SteerInput;
    if (_teachesLeft) {
        _teachesLeft = steering > -Steered;
        Beat(*Left, _teachesLeft);
    }
    if (_teachesRight) {
        _teachesRight = steering < Steered;
        Beat(*Right, _teachesRight);
    }
    if (!_teachesBoost) return;
    _teachesBoost = !_car->Boost.IsBoosting();
    ShowBolts(_teachesBoost && _car->Boost.NoSState() == NosState::Ready);
}

}  // namespace vexa
