#pragma once

#include "race/flow/StateRace.h"

namespace vexa {

// Several cars over a fixed number of laps: career cups, track tests and online races.
class StateRaceAI : public StateRace {
public:
    float PositionRefreshTime = 1;  // seconds
    float PositionRefreshTimer = 0;

    void InitializeLapTimesTracking() override;
    void InitializeRacePositionTracker(RaceObject& race) override;
    void StartRace() override;
    void UpdateState() override;
    void OpponentFinishedRace(CarBaseData& car) override;
    void PlayerFinishedRace(CarBaseData& car) override;
    void PlayerFinishedLap(CarBaseData& car, PlayerLapTimes& lapTimes) override;
    void OpponentFinishedLap(CarBaseData& car) override;

    void RefreshPositions();
    // A car that is driven elsewhere has ended a lap, at that moment of the race.
    void TakeLap(CarBaseData& car, float raceTime);

    static void Describe(auto& type) {
        StateRace::Describe(type);
        type.Field("PositionRefreshTime", &StateRaceAI::PositionRefreshTime);
    }

private:
    void ShowLap(int lap);
    void InitiateLapTimeTracking(CarBaseData& car);
    void Place(const std::shared_ptr<PlayerLapTimes>& lapTimes);
    bool IsPlaced(const std::shared_ptr<PlayerLapTimes>& lapTimes) const;
};

}  // namespace vexa
