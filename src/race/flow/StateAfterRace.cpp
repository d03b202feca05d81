/*
 * Ends a race by showing the result panel that fits its type. InitializeState stores the race and
 * three callbacks. Activation then picks a template with PanelFor, instantiates it and hands the
 * race and the callbacks on to the new panel. So InitializeState has to run before the state is
 * activated.
 */
#include "race/flow/StateAfterRace.h"

namespace vexa {

static RegisterComponent<StateAfterRace> registered("StateAfterRace");

void StateAfterRace::InitializeState(std::shared_ptr<RaceObject> race, Action onRestart, Action onContinue,
                                     Action onNextRace) {
    _race = std::move(race);
    RestartButtonClicked = std::move(onRestart);
    ContinueButtonClicked = std::move(onContinue);
    NextRaceClicked = std::move(onNextRace);
}

// Returns a reference to one of the template fields, so it is valid only as long as this state
// exists. A type without a case of its own gets the practice panel.
const std::string& StateAfterRace::PanelFor(RaceType type) const {
    switch (type) {
        case RaceType::TrackTest:
            return TrackTestResultPanel;
        case RaceType::Championship:
            return ChampionshipRaceResultPanelAI;
        case RaceType::ChampionshipSprint:
            return ChampionshipRaceResultPanelGhost;
        case RaceType::VexaEvent:
            return VexaEventResultPanel;
        case RaceType::Multiplayer:
            return MultiplayerRaceResultPanel;
        default:
            return PracticeRaceResultPanel;
    }
}

void StateAfterRace::OnStateActivated() {
    InspResultPanelParent->SetActive(true);
    if (CarPanels) CarPanels->SetActive(false);
    // The panel is removed with the scene, which is loaded anew for each race.
    const Object* made = Instantiate(PanelFor(_race->BaseData.RaceType), InspResultPanelParent);
    _panel = made ? made->GetInChildren<RaceResultPanelBase>(InactiveToo) : nullptr;
    if (!_panel) return ContinueButtonClicked();  // to the menu: without a panel the player would be stuck
    _panel->Initialize(_race, ContinueButtonClicked, RestartButtonClicked, NextRaceClicked);
    // Comes last, so that the panel is already initialized when it becomes visible.
    SetViewRootVisible(true);
}

void StateAfterRace::EndState() {
    SetViewRootVisible(false);
    StateBase::EndState();
}

}  // namespace vexa
