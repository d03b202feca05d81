#pragma once

#include "career/events/EventRaceManager.h"
#include "race/drivers/GhostRecorder.h"
#include "race/rules/RaceRules.h"

namespace vexa {

// The rules of hot laps: the player drives lap after lap against the clock, beside ghosts that repeat recorded laps.
// Only his best lap counts. Its recording becomes a ghost for later races.
class HotLapRules : public RaceRules {
public:
    // The player has improved his best lap, but too late: the event's day was already over, so the lap doesn't count.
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
    // Drivers are ranked by their best laps, so it doesn't matter who crosses the finish line first.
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
