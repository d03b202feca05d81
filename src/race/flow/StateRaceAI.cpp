#include "race/flow/StateRaceAI.h"

#include <algorithm>

#include "core/sound/SoundManager.h"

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

void StateRaceAI::PlayerFinishedLap(PlayerLapTimes& lapTimes) {
    StateRace::PlayerFinishedLap(lapTimes);
    const int next = lapTimes.LapIndex() + 1, laps = _activeRace->BaseData.LapCount;
    ShowLap(next);
    if (next > laps) return;
    SoundManager::PlayUISound(next == laps ? "GAME_last_lap" : "GAME_lap");
    if (FeedbackContainer) FeedbackContainer->ShowLapFinishAnimation(next, laps);
}

}  // namespace vexa
