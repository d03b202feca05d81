/*
 * Declares the state that follows the finish, with its panel templates, the callbacks for leaving
 * the results and the panel that was made. The view stays hidden from creation until activation,
 * which makes the panel and shows it. From then on the back key goes to that panel, and EndState
 * hides the view again.
 */
#pragma once

#include "core/flow/StateBase.h"
#include "race/results/RaceResultPanelBase.h"

namespace vexa {

// Shows the result panel of the race's type.
class StateAfterRace : public StateBase {
public:
    using Action = RaceResultPanelBase::Action;

    // Templates.
    std::string PracticeRaceResultPanel, TrackTestResultPanel, ChampionshipRaceResultPanelGhost;
    std::string ChampionshipRaceResultPanelAI, VexaEventResultPanel, MultiplayerRaceResultPanel;
    // Must be set, because activation switches it on without a check.
    Ref<Object> InspResultPanelParent;
    // May be left empty: activation hides it only if it is set.
    Ref<Object> CarPanels;  // what floats above the cars, and ends with the race
    Action RestartButtonClicked, ContinueButtonClicked, NextRaceClicked;  // "continue" leads to the menu

    void InitializeState(std::shared_ptr<RaceObject> race, Action onRestart, Action onContinue, Action onNextRace);

    void OnCreated() override { SetViewRootVisible(false); }
    void OnStateActivated() override;
    void OnBackPressed() override {
        // Before activation, or when no panel could be made, the back key does nothing.
        if (_panel) _panel->OnBackPressed();
    }
    void EndState() override;

    static void Describe(auto& type) {
        using S = StateAfterRace;
        StateBase::Describe(type);
        type.Field("PracticeRaceResultPanel", &S::PracticeRaceResultPanel);
        type.Field("TrackTestResultPanel", &S::TrackTestResultPanel);
        type.Field("ChampionshipRaceResultPanelGhost", &S::ChampionshipRaceResultPanelGhost);
        type.Field("ChampionshipRaceResultPanelAI", &S::ChampionshipRaceResultPanelAI);
        type.Field("VexaEventResultPanel", &S::VexaEventResultPanel);
        type.Field("MultiplayerRaceResultPanel", &S::MultiplayerRaceResultPanel);
        type.Field("CarPanels", &S::CarPanels);
        type.Field("InspResultPanelParent", &S::InspResultPanelParent);
    }

private:
    const std::string& PanelFor(RaceType type) const;

    std::shared_ptr<RaceObject> _race;
    Ref<RaceResultPanelBase> _panel;
};

}  // namespace vexa
