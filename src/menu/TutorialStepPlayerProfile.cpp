/*
 * Makes the completion of the profile step open the name change, handing it GoToMenu, which
 * presses the menu button of the race result panel if one is found.
 */
#include "menu/TutorialStepPlayerProfile.h"

#include "race/results/ChampionshipRaceResultPanelAI.h"
#include "social/PopupNameChangePrompt.h"

namespace vexa {

static RegisterComponent<TutorialStepPlayerProfile> registered("TutorialStepPlayerProfile");

static void GoToMenu() {
    if (auto* result = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>()) result->OnMenuButtonClicked();
}

void TutorialStepPlayerProfile::OnTrigger(TutorialStage&) {
    if (Step == PlayerProfileSteps::Profile) CompletionAction = [] { ShowNameChange(GoToMenu, false); };
}

}  // namespace vexa
