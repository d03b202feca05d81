#pragma once

#include "career/EventRaceManager.h"
#include "race/drivers/GhostRecorder.h"
#include "race/flow/StateRace.h"

namespace vexa {

// Laps against the clock and the ghosts of others. The best one counts, and becomes a ghost itself.
class StateRaceHotLap : public StateRace {
public:
    void InitializeLapTimesTracking() override;
    void InitializeRacePositionTracker(RaceObject& race) override;
    void StartRace() override;
    void UpdateState() override;
    // Asked at the end of a lap: the one under way when the time runs out still counts.
    bool FinishRaceCheck(const PlayerLapTimes&) override { return RaceTimer->TimeLeft() <= 0; }
    void OpponentFinishedRace(CarBaseData&) override {}
    void HandleNewLapTime(PlayerLapTimes& lapTimes, CarBaseData& car) override;
    void PlayerFinishedLap(CarBaseData& car, PlayerLapTimes& lapTimes) override;

    static void Describe(auto& type) { StateRace::Describe(type); }

private:
    // Hands the lap that just ended to the pool.
    void SaveRecording(float time);
    void RestartRecording();
    void ShowPlaces();
    std::shared_ptr<OpponentData> OwnGhost() const;

    std::shared_ptr<RaceEventData> _event;
    GhostRecorder* _recorder = nullptr;
    float _raceTime = 0;  // at the start of this lap
};

}  // namespace vexa
