#include "race/display/DrivingHints.h"

#include <cmath>

#include "engine/base/Preferences.h"
#include "player/record/StatsManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<DrivingHints> registered("DrivingHints");

// A button pulses until the player has used it. The two arrow buttons steer, and the two bolt buttons boost. There are
// also two notes: BoltNote says what a bolt is for, and SlideNote says that sliding fills the boost.

static constexpr float BeatsPerSecond = 1.6f, BeatSize = 0.2f;
static constexpr float LongestNote = 8;  // seconds for which a race shows BoltNote beside the pulsing bolts
static constexpr const char* SlidingLearnt = "SlidingLearnt";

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

void DrivingHints::OnFrame() {
    if (!_teachesLeft && !_teachesRight && !_teachesBoost && !_teachesSliding) return;
    if (!_car)
        for (Drv_CarControllerV3* car : World::Instance().FindAll<Drv_CarControllerV3>())
            if (car->IsLocal) _car = car;
    if (!_car || !_car->canControl()) return;
    if (_teachesSliding) TeachSliding();
    TeachSteering();
    if (_teachesBoost) TeachBoost();
}

void DrivingHints::TeachSliding() {
    const bool isFilledBySliding = _car->Boost.NoSType() == NosType::DriftNoS;
    if (!isFilledBySliding) {  // this car can't teach the player how sliding fills a boost
        _teachesSliding = false;
        return;
    }
    const bool hasFilledIt = _car->Boost.NoSState() == NosState::Ready;
    if (hasFilledIt) {
        _teachesSliding = false;
        Preferences::Set(SlidingLearnt, 1);
    }
    SlideNote->SetActive(_teachesSliding);
}

void DrivingHints::TeachSteering() {
    const float steering = _car->Inputs().Get().SteerInput;  // -1 is full left, 1 is full right
    constexpr float Enough = 0.3f;
    if (_teachesLeft) {
        _teachesLeft = steering > -Enough;
        Beat(*Left, _teachesLeft);
    }
    if (_teachesRight) {
        _teachesRight = steering < Enough;
        Beat(*Right, _teachesRight);
    }
}

void DrivingHints::TeachBoost() {
    _teachesBoost = !_car->Boost.IsBoosting();
    const bool isFull = _car->Boost.NoSState() == NosState::Ready;
    ShowBolts(_teachesBoost && isFull);
}

void DrivingHints::ShowBolts(bool on) {
    for (const Ref<Object>& bolt : Bolts) Beat(*bolt, on);
    if (on) _noteShown += Time::Delta();
    if (BoltNote) BoltNote->SetActive(on && _noteShown < LongestNote);
}

}  // namespace vexa
