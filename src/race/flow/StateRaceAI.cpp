#include "race/flow/StateRaceAI.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/popups/InGameNotificationPanel.h"
#include "core/sound/SoundManager.h"
#include "engine/base/Localization.h"

namespace vexa {

static RegisterComponent<StateRaceAI> registered("StateRaceAI");

void StateRaceAI::ShowLap(int lap) {
    const int laps = _activeRace->BaseData.LapCount;
    if (LapCounter)
        LapCounter->Value = "<color=#ffa71a><size=140%>" + std::to_string(std::clamp(lap, 1, laps)) +
                            "</size></color>/" + std::to_string(laps);
}

void StateRaceAI::StartRace() {
    StateRace::StartRace();
    ShowLap(1);
}

void StateRaceAI::UpdateState() {
    // The race gets a time limit when all opponents are at the finish and the player is still driving.
    if (RaceTimer->TimeLimit > 0) ShowTimeLeft();
    StateRace::UpdateState();
}

void StateRaceAI::EndState() {
    // The notice about the time left goes away at once, because the finish is announced in the same place.
    if (auto* notices = InGameNotificationPanel::Instance(); notices && _hasWarned) notices->SlideOut(0);
    StateRace::EndState();
}

void StateRaceAI::ShowTimeLeft() {
    constexpr int ShownFor = 5;  // seconds for which the notice stays
    const float left = RaceTimer->TimeLeft();
    if (StopwatchContainer) {
        StopwatchContainer->ShowCountdownDisplay(true);
        StopwatchContainer->UpdateCountdownTimer(left, left / Rules->SecondsForTheLast);
    }
    if (std::exchange(_hasWarned, true)) return;
    if (LapCounter) LapCounter->Owner().Parent()->SetActive(false);  // the countdown replaces it until the race ends
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowNonTranslatedNotification(
            Localization::Translate("Race/HUD/Others Home", fmt::format("{:.0f}", left)), ShownFor);
}

void StateRaceAI::PlayerFinishedLap(PlayerLapTimes& lapTimes) {
    StateRace::PlayerFinishedLap(lapTimes);
    const int finishedLaps = lapTimes.LapIndex(), nextLap = finishedLaps + 1, laps = _activeRace->BaseData.LapCount;
    ShowLap(nextLap);
    if (nextLap > laps) return;
    SoundManager::PlayUISound(nextLap == laps ? "GAME_last_lap" : "GAME_lap");
    if (FeedbackContainer) FeedbackContainer->ShowLapFinishAnimation(nextLap, laps);
}

}  // namespace vexa
