#pragma once

#include "race/flow/StateRace.h"

namespace vexa {

// Several cars over a fixed number of laps: career cups, track tests and online races.
class StateRaceAI : public StateRace {
public:
    void StartRace() override;
    void PlayerFinishedLap(PlayerLapTimes& lapTimes) override;
    void UpdateState() override;
    using StateRace::EndState;
    void EndState() override;

    static void Describe(auto& type) { StateRace::Describe(type); }

private:
    void ShowLap(int lap);
    // Called in each frame once all other cars have finished: shows how long the player may still drive.
    void ShowTimeLeft();

    bool _hasWarned = false;  // the notice of the time left has been shown
};

}  // namespace vexa
