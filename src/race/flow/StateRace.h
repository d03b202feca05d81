#pragma once

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "race/display/RacePositionsContainer.h"
#include "race/display/RaceStopwatchContainer.h"
#include "race/display/UIRaceFeedbackContainer.h"
#include "race/drivers/OpponentCar.h"
#include "race/rules/RacePositionTracker.h"
#include "race/rules/RaceTimer.h"
#include "track/rules/Killzone.h"

namespace vexa {

// What leaving a race tells analytics.
struct StateRaceRuntimeData {
    std::string TrackName;
    int botCount = 0;
    float raceDuration = 0;  // seconds
};

struct EventCompetitorFinishedRace : GameEvent {
    Ref<CarBaseData> Player;
};

// The race itself, from green lights to the line: laps, the order of checkpoints, cars put back on the road,
// the finish. Race modes derive from it.
class StateRace : public StateBase {
public:
    using RaceCallback = std::function<void(const std::shared_ptr<RaceObject>&)>;

    Ref<RacePositionTrackerBase> inspPositionTracker;
    Ref<Text> LapCounter;
    Ref<RaceStopwatchContainer> StopwatchContainer;  // races without a picture have none of these
    Ref<RacePositionsContainer> PositionsContainer;
    Ref<UIRaceFeedbackContainer> FeedbackContainer;
    Ref<Object> ControlView;        // the driving controls
    Ref<Object> QuickFinishButton;  // with cheats only
    std::vector<Ref<Object>> inspHidableUIElements;
    Ref<vexa::RaceTimer> RaceTimer;
    float LapsUsedTime = 0;  // of the player's finished laps
    CheckpointStatuses CompetitorCheckpointStatus;
    std::vector<Ref<LapCheckPoint>> Checkpoints;
    bool StateRaceRuntimeDataIsSet = false;
    static inline StateRaceRuntimeData stateRaceRuntimeData;

    void InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRaceFinished, RaceCallback onRaceCancelled,
                         RaceCallback onRaceRestart);
    float PlayerBestLap() const { return _playerBestLap; }

    void SetAllCarsEnabled(bool enable);
    void SetUIVisible(bool visible);
    // Ends the player's race at once; for tests and cheats.
    void QuickFinish();
    void OnPauseButtonPressed();
    // The room has ended the race before the player came in.
    void EndForPlayer();

    // In online races: what such cars do is told, not seen.
    std::function<bool(const CarBaseData&)> IsDrivenElsewhere = [](const CarBaseData&) { return false; };
    // Tells of each car that is taken off the road, and why.
    Signal<CarBaseData&, KillReason> CarKilled;

    virtual void InitializeLapTimesTracking();
    virtual void InitializeRacePositionTracker(RaceObject&) {}
    virtual void StartRace();
    virtual bool FinishRaceCheck(const PlayerLapTimes& lapTimes) { return lapTimes.LapsFinished(); }
    virtual void OpponentFinishedRace(CarBaseData& car);
    virtual void PlayerFinishedRace(CarBaseData& car);
    virtual Routine FinishRaceRoutine();
    virtual void PlayerPassCheckPoint(const EventCompetitorPassCheckpoint& event);
    virtual void CompetitorFinishedLap(CarBaseData& car);
    virtual void HandleNewLapTime(PlayerLapTimes& lapTimes, CarBaseData& car);
    virtual void PlayerFinishedLap(CarBaseData& car, PlayerLapTimes& lapTimes);
    virtual void OpponentFinishedLap(CarBaseData&) {}

    void UpdatePositionsInUI();

    void OnCreated() override;
    void OnStateActivated() override;
    void UpdateState() override;
    void OnBackPressed() override { OnPauseButtonPressed(); }
    using StateBase::EndState;
    void EndState() override;
    void OnFrame() override;
    void OnPaused(bool paused) override;
    void OnFocused(bool focused) override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspPositionTracker", &StateRace::inspPositionTracker);
        type.Field("LapCounter", &StateRace::LapCounter);
        type.Field("StopwatchContainer", &StateRace::StopwatchContainer);
        type.Field("PositionsContainer", &StateRace::PositionsContainer);
        type.Field("FeedbackContainer", &StateRace::FeedbackContainer);
        type.Field("ControlView", &StateRace::ControlView);
        type.Field("QuickFinishButton", &StateRace::QuickFinishButton);
        type.Field("inspHidableUIElements", &StateRace::inspHidableUIElements);
        type.Field("RaceTimer", &StateRace::RaceTimer);
    }

protected:
    static bool IsPlayerCar(const CarBaseData& car) { return dynamic_cast<const PlayerCar*>(&car); }
    void InitializeStatus(CarBaseData& car);

    std::shared_ptr<RaceObject> _activeRace;
    RaceCallback _onRaceFinished, _onRaceCancelled, _onRaceRestart;
    float _playerBestLap = 0;

private:
    void OnCompetitorFinishedLapEvent(const EventCompetitorFinishedLap& event);
    void PlayerEnteredKillzone(const EventKillzoneEntered& event);
    void Kill(CarBaseData& car, KillReason reason);
    // Takes the control away; those that are driven here steer on along the road and slow down.
    void LetRollOut(CarBaseData& car);
    Vector3 FreeSpot(const Object& place, const CarBaseData& car) const;
    Routine KillRoutine(Ref<CarBaseData> car);

    std::vector<Ref<CarBaseData>> _respawning;
};

}  // namespace vexa
