#include "menu/tutorial/TutorialStepPlayerProfile.h"

#include "core/ports/Tutorial.h"
#include "race/results/ChampionshipRaceResultPanelAI.h"
#include "social/PopupNameChangePrompt.h"

namespace vexa {

static RegisterComponent<TutorialStepPlayerProfile> registered("TutorialStepPlayerProfile");

static void GoOn() {
    if (auto* result = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>())
        result->OnMenuButtonClicked();
    else
        Ask<Tutorial>().Trigger(Tutorials::QuickRace);
}

void TutorialStepPlayerProfile::OnTrigger(TutorialStage&) {
    if (Step == PlayerProfileSteps::Profile) CompletionAction = [] { ShowNameChange(&GoOn, false); };
}

}  // namespace vexa
