#include "menu/tutorial/TutorialStepPlayerProfile.h"

#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreenViewBase.h"
#include "player/record/StatsManager.h"
#include "race/results/ChampionshipRaceResultPanelAI.h"
#include "social/PopupNameChangePrompt.h"

namespace vexa {

static const RegisterComponent<TutorialStepPlayerProfile> registered("TutorialStepPlayerProfile");

// Called when the player has chosen his name: leaves the first cup's results for the menu, or goes on in the menu.
static void GoOn() {
    if (auto* result = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>())
        result->OnMenuButtonClicked();
    else if (MenuController* menu = MenuController::Instance())
        menu->EventManager().QueueEvent(ViewChangedEvent(menu->GetActiveState()));  // the next stage may begin
}

void TutorialStepPlayerProfile::OnTrigger(TutorialStage&) {
    if (Step != PlayerProfileSteps::Profile) return;
    CompletionAction = [] { ShowNameChange(&GoOn, /*allowCancel=*/false); };
    // The menu's own text is for a player who has left the first cup early: it speaks of his first race. A player who
    // has finished the cup gets the text about the cup, as on the results page.
    if (StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE)) LocalizationTerm = "Profile";
}

}  // namespace vexa
