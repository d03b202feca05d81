#pragma once

#include "career/CupCompetitorData.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/text/Text.h"
#include "race/results/RaceResultPanelBase.h"
#include "race/results/RaceRewardPanel.h"
#include "race/results/UIRaceResultsBoard.h"

namespace vexa {

class ProgressBar;
class RaceCameraController;

// Appears after each race of a cup. It shows the player's place, then the trophies that each driver has won or lost,
// then the standings of the cup, and after the cup's last race the rewards. It only shows what SettleRace has decided.
// Online races derive their panel from it.
class ChampionshipRaceResultPanelAI : public RaceResultPanelBase {
public:
    CupRows Results;  // in finishing order
    Ref<CanvasGroup> inspRaceResultPanel;
    Ref<Object> inspFinishPanel;
    Ref<RaceRewardPanel> inspCupRewardsPanel;
    Ref<Text> inspRaceName, inspRaceResultsLabel, inspRaceCounter, inspRewardsTitle;
    Ref<UIRaceResultsBoard> inspResultsLeaderboard;
    Ref<Text> FinishTitle;
    Ref<Text> inspPlayerFinishPositionText;
    Ref<Object> GoldenBand;                               // behind the position, for a winner
    Ref<Object> Glass;                                    // keeps the world out of focus behind the results
    Ref<Button> inspMenuButton, inspDoubleRewardsButton;  // on inspCupRewardsPanel
    Ref<Button> inspNextRaceButton;                       // also on inspCupRewardsPanel; begins the next cup
    Ref<Button> inspContinueToRewardsButton;              // shown after the cup's last race
    Ref<Button> inspTutorialTapToContinueButton;          // shown after each earlier race; begins the next race
    Ref<Object> inspButtonsContainer;
    Ref<ProgressBar> inspMedals;  // a bar with the medals that the player has won today in this league
    Ref<Image> MedalReward;       // a picture of the reward that he gets when the bar is full

    void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                    Action onNextRace) override;
    void OnMenuButtonClicked() override;
    void OnBackPressed() override;
    // Looks for a tap or Enter: with it the player goes on at once, without waiting for the animations.
    void OnFrame() override;

    // Fills Results. `finalResults` is false only in an online race, while somebody still drives: then Results also
    // holds the drivers who haven't finished, and may change.
    virtual void GenerateResultsObject(bool finalResults);
    virtual void ResetUI();
    virtual void SwitchToResultsView();
    virtual void AllowContinue();

    void ShowFinishSequence(int playerPositionIndex);
    void SwitchToStandingsView();
    void OnContinueToRewardsClicked();
    void OnRewardsSequenceCompleted();  // in spite of its name, called when the rewards appear
    void CheckForcedAdBeforePlay();     // begins the next race, after an advertisement when one is due
    void SwitchSceneCamera();           // to one that stands still, for the picture behind the results

    static void Describe(auto& type) {
        using C = ChampionshipRaceResultPanelAI;
        type.Field("inspRaceResultPanel", &C::inspRaceResultPanel);
        type.Field("inspFinishPanel", &C::inspFinishPanel);
        type.Field("inspCupRewardsPanel", &C::inspCupRewardsPanel);
        type.Field("inspRaceName", &C::inspRaceName);
        type.Field("inspRaceResultsLabel", &C::inspRaceResultsLabel);
        type.Field("inspRaceCounter", &C::inspRaceCounter);
        type.Field("inspRewardsTitle", &C::inspRewardsTitle);
        type.Field("inspResultsLeaderboard", &C::inspResultsLeaderboard);
        type.Field("FinishTitle", &C::FinishTitle);
        type.Field("inspPlayerFinishPositionText", &C::inspPlayerFinishPositionText);
        type.Field("GoldenBand", &C::GoldenBand);
        type.Field("Glass", &C::Glass);
        type.Field("inspMenuButton", &C::inspMenuButton);
        type.Field("inspDoubleRewardsButton", &C::inspDoubleRewardsButton);
        type.Field("inspNextRaceButton", &C::inspNextRaceButton);
        type.Field("inspContinueToRewardsButton", &C::inspContinueToRewardsButton);
        type.Field("inspTutorialTapToContinueButton", &C::inspTutorialTapToContinueButton);
        type.Field("inspButtonsContainer", &C::inspButtonsContainer);
        type.Field("inspMedals", &C::inspMedals);
        type.Field("MedalReward", &C::MedalReward);
    }

protected:
    Routine ShowResults();
    Routine AddGlass(Ref<RaceCameraController> cameras);
    void ShowMedals();
    // Waits for `seconds`, or until the player wants to go on.
    Wait Watch(float seconds);
    // If the player has asked to go on, this ends the animations of the results at once, and returns true.
    bool HurryIfAsked();
    void SwitchToCupRewardsView();
    void DisableButtons() override;

    std::shared_ptr<RaceObject> _race;
    bool _isShowingResults = false;
    bool _wantsToGoOn = false;  // the player has tapped or pressed Enter, and HurryIfAsked hasn't reacted to it yet
};

}  // namespace vexa
