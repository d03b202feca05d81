#pragma once

#include <vector>

#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// The laps of one car in one race, in seconds of the race's clock.
class PlayerLapTimes {
public:
    PlayerLapTimes(CarBaseData* car, int lapCount);

    CarBaseData* Competitor() const { return _competitor; }

    // Records that the next lap ended at that moment of the race.
    void AddLapTime(float raceTime);
    // Records that a hot lap ended at that moment of the race. Of all hot laps only the best duration is kept, as the
    // first entry of LapDurations. True when this lap took less than three minutes and no earlier lap was faster.
    bool UpdateLapTime(float raceTime);
    // Sets the duration that hot laps have to beat: the best of earlier races.
    void SetBestLap(float duration) { _lapDurations[0] = duration; }
    // The fastest hot lap of this race alone; 0 before the first.
    float FastestHotLap() const { return _fastestHotLap; }
    // Counts the missing laps as done: for a car that hadn't finished when an online race ended.
    void ForceLapsCompletedToLatestLap() { _lapIndex = static_cast<int>(_lapTimes.size()); }

    bool LapsFinished() const { return _lapIndex == static_cast<int>(_lapTimes.size()); }
    int LapIndex() const { return _lapIndex; }                        // laps recorded
    const std::vector<float>& LapTimes() const { return _lapTimes; }  // when each lap ended
    const std::vector<float>& LapDurations() const { return _lapDurations; }
    const std::vector<float>& LapDiffs() const { return _lapDiffs; }  // against the lap before
    // The shortest of LapDurations. Before the first lap, that is the largest float there is.
    float BestLap() const;
    float LastLap() const;  // 0 before the first lap
    // How long all laps took together. While a lap is missing, this is a time longer than any race.
    float TotalTime() const;
    // How long the laps recorded so far took together.
    float TotalLapsDuration() const { return _totalLapsDuration; }
    // For a car that still drives when the player finishes: how many seconds it is behind him.
    float BehindPlayer = 0;

private:
    Ref<CarBaseData> _competitor;
    int _lapIndex = 0;
    std::vector<float> _lapTimes;
    std::vector<float> _lapDiffs;
    std::vector<float> _lapDurations;
    float _totalLapsDuration = 0;
    float _hotLapBegan = 0;
    float _fastestHotLap = 0;
};

}  // namespace vexa
