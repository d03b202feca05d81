#pragma once

#include "race/flow/StateRace.h"

namespace vexa {

// Laps against the clock and the ghosts of others.
class StateRaceHotLap : public StateRace {
public:
    void InitializeLapTimesTracking() override;
    void InitializeRacePositionTracker() override;
    void StartRace() override;
    void UpdateState() override;
    void PlayerFinishedLap(PlayerLapTimes& lapTimes) override;

    static void Describe(auto& type) { StateRace::Describe(type); }

private:
    float _lapStart = 0;  // the race's time when this lap began
};

}  // namespace vexa
