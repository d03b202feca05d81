#pragma once

#include "career/RaceObject.h"
#include "core/flow/StateBase.h"
#include "race/display/RacePositionsContainer.h"
#include "race/display/RaceStopwatchContainer.h"
#include "race/display/UIRaceFeedbackContainer.h"
#include "race/rules/RaceRules.h"

namespace vexa {

// What analytics gets to know when the player leaves a race.
struct StateRaceRuntimeData {
    std::string TrackName;
    int botCount = 0;
    float raceDuration = 0;  // seconds
};

// The race as the player sees it, from green lights to the line: clock, laps, places, pause, the end. The rules
// themselves stand in RaceRules. Race modes derive from this state.
class StateRace : public StateBase {
public:
    using RaceCallback = std::function<void(const std::shared_ptr<RaceObject>&)>;

    Ref<RaceRules> Rules;
    Ref<RacePositionTrackerBase> inspPositionTracker;  // works out the places, which PositionsContainer shows
    Ref<Text> LapCounter;
    Ref<RaceStopwatchContainer> StopwatchContainer;
    Ref<RacePositionsContainer> PositionsContainer;
    Ref<UIRaceFeedbackContainer> FeedbackContainer;
    Ref<Object> ControlView;        // the driving controls
    Ref<Object> QuickFinishButton;  // with cheats only
    std::vector<Ref<Object>> inspHidableUIElements;
    Ref<vexa::RaceTimer> RaceTimer;  // the clock, which StopwatchContainer shows
    float LapsUsedTime = 0;          // seconds of the player's finished laps
    static inline StateRaceRuntimeData stateRaceRuntimeData;
    bool StateRaceRuntimeDataIsSet = false;  // InitializeState has filled stateRaceRuntimeData for this race

    void InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRaceFinished, RaceCallback onRaceCancelled,
                         RaceCallback onRaceRestart);
    float PlayerBestLap() const { return _playerBestLap; }

    void SetUIVisible(bool visible);
    // Ends the player's race at once; for tests and cheats.
    void QuickFinish();
    void OnPauseButtonPressed();
    // Called when an online race is over. If the player hasn't reached the finish, his race ends here.
    void EndForPlayer();

    virtual void InitializeLapTimesTracking();
    virtual void InitializeRacePositionTracker();
    virtual void StartRace();
    virtual void PlayerFinishedLap(PlayerLapTimes& lapTimes);
    void TellWhyPutBack(const CarBaseData& car, KillReason reason);
    void PlayerFinishedRace();
    // Ends the race and leads on to the results. It is a routine, but so far it has nothing to wait for.
    Routine FinishRaceRoutine();

    void UpdatePositionsInUI();

    void OnCreated() override;
    void OnStateActivated() override;
    void UpdateState() override;  // brings clock and places up to date; not while the pause menu is open
    void OnBackPressed() override { OnPauseButtonPressed(); }
    void EndState() override;
    void OnFrame() override;  // measures how long the race takes, for analytics
    void OnPaused(bool paused) override;
    void OnFocused(bool focused) override;

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("Rules", &StateRace::Rules);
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
    std::shared_ptr<RaceObject> _activeRace;
    RaceCallback _onRaceFinished, _onRaceCancelled, _onRaceRestart;
    float _playerBestLap = 0;
};

}  // namespace vexa
