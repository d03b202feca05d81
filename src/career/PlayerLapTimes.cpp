#include "career/PlayerLapTimes.h"

#include <algorithm>
#include <limits>

namespace vexa {

static constexpr float NoTime = std::numeric_limits<float>::max();
static constexpr float SlowestImprovement = 180;  // seconds; a slower hot lap never enters the ranking

PlayerLapTimes::PlayerLapTimes(CarBaseData* car, int lapCount)
    : _competitor(car),
      _lapTimes(static_cast<std::size_t>(std::max(lapCount, 1))),
      _lapDiffs(_lapTimes.size()),
      _lapDurations(_lapTimes.size(), NoTime) {}

void PlayerLapTimes::AddLapTime(float raceTime) {
    if (LapsFinished()) {
        Log("_lapIndex is greater than _lapTimes array! Returning....");
        return;
    }
    const auto lap = static_cast<std::size_t>(_lapIndex);
    _lapTimes[lap] = raceTime;
    _lapDurations[lap] = lap == 0 ? raceTime : raceTime - _lapTimes[lap - 1];
    _lapDiffs[lap] = lap == 0 ? 0 : _lapDurations[lap] - _lapDurations[lap - 1];
    _totalLapsDuration += _lapDurations[lap];
    ++_lapIndex;
}

bool PlayerLapTimes::UpdateLapTime(float raceTime) {
    const float duration = raceTime - _hotLapBegan;
    _hotLapBegan = raceTime;
    _fastestHotLap = _fastestHotLap > 0 ? std::min(_fastestHotLap, duration) : duration;
    // Hot laps use only the first entry: the best duration so far. SetBestLap may have put that of earlier races there.
    float& bestEver = _lapDurations[0];
    bestEver = std::min(bestEver, duration);
    return duration < SlowestImprovement && bestEver == duration;
}

float PlayerLapTimes::BestLap() const { return *std::min_element(_lapDurations.begin(), _lapDurations.end()); }

float PlayerLapTimes::LastLap() const {
    return _lapIndex == 0 ? 0 : _lapDurations[static_cast<std::size_t>(_lapIndex - 1)];
}

float PlayerLapTimes::TotalTime() const {
    double total = 0;  // a lap that isn't driven yet adds NoTime: the total is longer than any race
    for (const float duration : _lapDurations) total += static_cast<double>(duration);
    return static_cast<float>(total);
}

}  // namespace vexa
