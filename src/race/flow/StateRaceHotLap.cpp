/*
 * Runs timed laps beside ghost cars. _lapStart links the two main steps: UpdateState subtracts it
 * from the race clock to show the running lap, and PlayerFinishedLap moves it on at the line. Both
 * replace the base versions without calling them, so LapsUsedTime isn't advanced here, and places
 * are refreshed when a lap ends instead of in each update.
 */
#include "race/flow/StateRaceHotLap.h"

#include <limits>

#include "core/popups/InGameNotificationPanel.h"
#include "core/sound/SoundManager.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"
#include "race/rules/HotLapRules.h"

namespace vexa {

static RegisterComponent<StateRaceHotLap> registered("StateRaceHotLap");

void StateRaceHotLap::InitializeLapTimesTracking() {
    StateRace::InitializeLapTimesTracking();
    // The cast is unchecked, so Rules must be HotLapRules. Subscribing before the return below
    // keeps the notice working without a stopwatch.
    static_cast<HotLapRules&>(*Rules).LapCameTooLate.Add(this, [] {
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Events/Daily/Over");
    });
    if (!StopwatchContainer) return;
    // The largest float stands for no lap yet, and is shown as 0.
    const bool hasLap = _playerBestLap < std::numeric_limits<float>::max();
    StopwatchContainer->UpdateBestLapTimeField(hasLap ? _playerBestLap : 0);
    StopwatchContainer->ShowCountdownDisplay(RaceTimer->TimeLimit > 0);
}

void StateRaceHotLap::InitializeRacePositionTracker() {
    if (PositionsContainer) PositionsContainer->Owner().SetActive(true);
    StateRace::InitializeRacePositionTracker();
}

void StateRaceHotLap::StartRace() {
    StateRace::StartRace();
    if (LapCounter) LapCounter->Owner().Parent()->SetActive(false);
}

void StateRaceHotLap::UpdateState() {
    if (StopwatchContainer) {
        StopwatchContainer->UpdateRaceTime(RaceTimer->RaceTime - _lapStart);
        StopwatchContainer->UpdateCountdownTimer(RaceTimer->TimeLeft(), RaceTimer->TimeLeftPercent());
    }
    const Vector3 player = _activeRace->Player.PlayerCar->Owner().Position();
    for (const Ref<OpponentCar>& ghost : _activeRace->BaseData.OpponentCars) ghost->SetGhostFade(player);
}

// Shows the finished lap to the player. The rules have already recorded its time, and they decide when the race ends.
void StateRaceHotLap::PlayerFinishedLap(PlayerLapTimes& lapTimes) {
    // With _lapStart at 60 and the clock at 95.5, the lap is 35.5 and _lapStart becomes 95.5. This
    // precedes the return below, so the next lap still counts from zero.
    const float lap = RaceTimer->RaceTime - std::exchange(_lapStart, RaceTimer->RaceTime);
    if (PlayerData::Self->Profile.IsCheater) {
        if (FeedbackContainer)
            FeedbackContainer->ShowLapFinishAnimation(
                Localization::Translate("Race/HUD/LapNotifications/Lap Disqualified"));
        return;
    }
    const float previousBest = _playerBestLap;
    _playerBestLap = lapTimes.BestLap();  // from all the player's races in this event
    UpdatePositionsInUI();
    if (StopwatchContainer) StopwatchContainer->UpdateLapTimes(_playerBestLap, lap, previousBest);
    // The lap sound is left out when this lap ends the race.
    if (!Rules->FinishRaceCheck(lapTimes)) SoundManager::PlayUISound("GAME_lap");
}

}  // namespace vexa
