#include "vehicle/drive/parts/CarBoost.h"

#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "services/Analytics.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/parts/EngineSoundController.h"

namespace vexa {

void CarBoost::SetNoS(float amount) {
    if (!_car.canControl()) return;
    _noS = std::min(amount, MaxNos);
    if (_nosState == NosState::NotReady) SetNoSState(NosState::Checking);
}

void CarBoost::SetNoSState(NosState state) {
    _nosState = state;
    if (state != NosState::Checking) return;
    _nosState = _noS >= NosChuckSize() ? NosState::Ready : NosState::NotReady;
    // Ends the effects of a boost that was broken off. A boost that runs to its end has ended them itself.
    _car.OnDrvNosStopUse({});  // the argument means nothing
}

void CarBoost::StartSpecialBoost(float seconds) { _car.Start(UseSpecialBoost(seconds)); }

void CarBoost::Fill() {
    if (_nosState == NosState::Using) return;
    const bool byDrifts = _noSType == NosType::DriftNoS;
    const bool isDrifting = _car.IsPlayer && _car.Stunts.IsDrifting();
    if (byDrifts && !isDrifting) return;
    const float speed = NoSRegenerateSpeed * (byDrifts ? _car.Stunts.DriftDepth() : 1);
    // Each wheel adds its part to the store. When the car fills its store by drifts, only the sliding wheels do so.
    for (const Drv_WheelCollider* wheel : _car.allWheelColliders) {
        const bool adds = !byDrifts || (wheel->IsLeavingSkidMarks() && wheel->IsSlipping());
        if (adds) SetNoS(_noS + speed * Time::Delta());
    }
}

void CarBoost::CheckBoost() {
    if (!useNOS() || _car.rigid().Kinematic) return;  // a kinematic car is just being put back on the road
    // BoostInput is 1 while the key is released and 5 while it is pressed, or a mean of several such values. So it
    // needs only a short press to get above this limit.
    constexpr float ShortPress = 1.5f;
    const Drv_CarInputControls::Inputs& input = _car.Inputs().Get();
    const bool isAsked = input.BoostInput > ShortPress && input.GasInput >= 0.8f;
    if (!isAsked || _nosState != NosState::Ready) return;
    if (_car.EngineSoundController) _car.EngineSoundController->PlayNOSBlast();
    _car.Start(UseBoost());
}

// The player's first boost completes a step of the tutorial.
static void CompleteTutorialBoost() {
    StatsManager& stats = StatsManager::Instance();
    const char* step = StatIds::TUTORIAL_BOOST_ACTIVATED;
    const bool learning = !stats.IsCompleted(StatIds::FIRST_TUTORIAL_RACE_FINISHED) ||
                          !stats.IsCompleted(StatIds::SECOND_TUTORIAL_RACE_FINISHED);
    if (!PlayerData::Self || !learning || stats.IsCompleted(step)) return;
    stats.Complete(step);
    Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{step, true}});
}

Routine CarBoost::UseBoost() {
    // The tutorial teaches the boost of the player's first car, which is a Kers.
    const bool isKers = _noSType == NosType::Kers || _noSType == NosType::KersFull;
    if (_car.IsLocal && isKers) CompleteTutorialBoost();
    SetNoSState(NosState::Using);
    _car.OnDrvNosStartUse();
    const float chunk = NosChuckSize();
    for (float used = 0; used < chunk; used += NoSConsumption * Time::FixedStep) {
        SetNoS(_noS - NoSConsumption * Time::FixedStep);
        co_await FixedStep();
    }
    _car.OnDrvNosStopUse({});
    _car.Inputs().ResetBoostInput();
    SetNoSState(NosState::Checking);
}

Routine CarBoost::UseSpecialBoost(float seconds) {
    SetNoSState(NosState::UsingSpecial);
    _car.OnDrvNosStartUse();
    for (float timer = 0; timer < seconds; timer += Time::FixedStep) co_await FixedStep();
    _car.OnDrvNosStopUse({});
    SetNoS(_noS - NosChuckSize());  // a special boost costs as much as a usual one
    SetNoSState(NosState::Checking);
    _car.Inputs().ResetBoostInput();
}

}  // namespace vexa
