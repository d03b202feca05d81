#include "race/flow/TutorialStageDriving.h"

#include "race/flow/ChampionshipPreRacePanel.h"

namespace vexa {

static RegisterComponent<TutorialStageDriving> registered("TutorialStageDriving");
static RegisterComponent<TutorialStepDriving> step("TutorialStepDriving");

template <class T>
static void FindIfMissing(Ref<T>& ref) {
    if (!ref) ref = World::Instance().FindFirst<T>(true);
}

void TutorialStageDriving::StartStage() {
    FindIfMissing(PrepareRace);
    FindIfMissing(Race);
    FindIfMissing(Pause);
    FindIfMissing(RaceController);
    TutorialStage::StartStage();
    if (Pause) Pause->MayLeave = false;
}

void TutorialStepDriving::OnTrigger(TutorialStage& stage) {
    if (!stage.IsAtLastStep()) return;
    CompletionAction = [] {
        if (auto* panel = World::Instance().FindFirst<ChampionshipPreRacePanel>()) panel->ButtonCloseClicked();
    };
}

}  // namespace vexa
