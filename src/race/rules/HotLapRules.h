#pragma once

#include "career/events/EventRaceManager.h"
#include "race/drivers/GhostRecorder.h"
#include "race/rules/RaceRules.h"

namespace vexa {

// Laps against the clock and the ghosts of others. The best one counts, and becomes a ghost itself.
class HotLapRules : public RaceRules {
public:
    // The lap was an improvement, but the day had ended on the way.
    Signal<> LapCameTooLate;

    void StartRace() override;
    bool UpdatePositions() override { return false; }  // places change only when a lap ends
    // Asked at the end of a lap: the lap that is under way when the time runs out still counts.
    bool FinishRaceCheck(const PlayerLapTimes&) override { return _timer->TimeLeft() <= 0; }

    static void Describe(auto&) {}

protected:
    void InitializeLapTimesTracking() override;
    void InitializeRacePositionTracker() override;
    void HandleNewLapTime(PlayerLapTimes& lapTimes) override;
    // Nobody is placed by coming in: the times of the laps decide.
    void OpponentFinishedRace(CarBaseData&) override {}
    void PlaceAll(CarBaseData&) override {}

private:
    // Puts the lap, with its recording, into the results and the event's ranking.
    void TakeBestLap(float seconds);
    void RestartRecording();

    std::shared_ptr<RaceEventData> _event;
    GhostRecorder* _recorder = nullptr;
};

}  // namespace vexa
