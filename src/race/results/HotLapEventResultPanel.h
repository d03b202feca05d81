#pragma once

#include "career/events/EventRaceManager.h"
#include "engine/ui/Button.h"
#include "engine/ui/text/Text.h"
#include "race/results/RaceResultPanelBase.h"
#include "race/results/UIRaceResultsBoard.h"

namespace vexa {

// After hot laps: whether the player got faster, then everybody's best.
class HotLapEventResultPanel : public RaceResultPanelBase {
public:
    Ref<Object> inspResultPanel, inspFinishPanel;  // pages
    Ref<Text> inspRaceName;
    Ref<UIRaceResultsBoard> inspResultsLeaderboard;
    Ref<Text> inspPlayerTimeField, inspRaceFinishLabel;
    Ref<Object> MissedBest;  // tells a player who didn't get faster how close he came to his best lap
    Ref<Text> FastestLap;    // a text inside MissedBest: the fastest lap of this race
    Ref<Button> inspMenuButton, inspRetryButton;
    Ref<Object> inspButtonsContainer;

    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;
    void SwitchToResultsView();
    void OnRestartButtonClicked() override;

    static void Describe(auto& type) {
        using P = HotLapEventResultPanel;
        type.Field("inspResultPanel", &P::inspResultPanel);
        type.Field("inspFinishPanel", &P::inspFinishPanel);
        type.Field("inspRaceName", &P::inspRaceName);
        type.Field("inspResultsLeaderboard", &P::inspResultsLeaderboard);
        type.Field("inspPlayerTimeField", &P::inspPlayerTimeField);
        type.Field("inspRaceFinishLabel", &P::inspRaceFinishLabel);
        type.Field("MissedBest", &P::MissedBest);
        type.Field("FastestLap", &P::FastestLap);
        type.Field("inspMenuButton", &P::inspMenuButton);
        type.Field("inspRetryButton", &P::inspRetryButton);
        type.Field("inspButtonsContainer", &P::inspButtonsContainer);
    }

private:
    void ShowLap();
    Routine ShowResults();
    void DisableButtons() override;

    std::shared_ptr<RaceObject> _race;
    std::shared_ptr<RaceEventData> _event;
};

}  // namespace vexa
