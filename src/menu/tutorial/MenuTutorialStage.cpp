#include "menu/tutorial/MenuTutorialStage.h"

#include "menu/career/StateRaceView.h"
#include "menu/main/MenuController.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "progression/tutorial/TutorialManager.h"
#include "social/PopupNameChangePrompt.h"
#include "store/LootGrants.h"

namespace vexa {

static const RegisterComponent<TutorialStagePlayerProfile> profile("TutorialStagePlayerProfile");
static const RegisterComponent<TutorialStageQuickRace> quickRace("TutorialStageQuickRace");
static const RegisterComponent<TutorialStageChestOpen> chestOpen("TutorialStageChestOpen");

void MenuTutorialStage::OnStart() {
    if (MenuController* menu = MenuController::Instance())
        menu->EventManager().AddListener(this, &MenuTutorialStage::OnViewChanged);
}

void MenuTutorialStage::OnViewChanged(const ViewChangedEvent& event) {
    TutorialManager* manager = TutorialManager::Instance();
    if (!manager || !PlayerData::Self) return;
    const bool isRacePage = dynamic_cast<const StateRaceView*>(event.State.Get()) != nullptr;
    if (isRacePage && PrepareToBegin()) manager->OnStageTrigger(*this);
    if (!isRacePage && MayBeLeft && manager->CurrentStage() == this) manager->LeaveStage();
}

bool TutorialStagePlayerProfile::PrepareToBegin() {
    const bool wasAsked = StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_PLAYER_PROFILE);
    // If the player closed the game before he answered, only the question comes again.
    if (wasAsked && PlayerData::Self->Profile.Name.empty()) ShowNameChange({}, /*allowCancel=*/false);
    return !wasAsked;
}

bool TutorialStageChestOpen::PrepareToBegin() {
    if (!IsWelcomeChestDue()) return false;
    // The welcome chest is due when the player has finished his first cup. Then he has found the way to a race, and
    // TutorialStageQuickRace needn't show it any more.
    StatsManager& stats = StatsManager::Instance();
    if (!stats.IsCompleted(StatIds::TUTORIAL_QUICK_RACE_COMPLETE))
        stats.Complete(StatIds::TUTORIAL_QUICK_RACE_COMPLETE);
    return true;
}

}  // namespace vexa
