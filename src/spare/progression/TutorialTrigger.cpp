/*
 * Registers the component and its click handler by name, and passes the chosen stage to the
 * TutorialManager. Without a manager or a stage, a trigger does nothing.
 */
#include "spare/progression/TutorialTrigger.h"

#include "engine/scene/Call.h"
#include "progression/tutorial/TutorialManager.h"

namespace vexa {

static const RegisterComponent<TutorialTrigger> registered("TutorialTrigger");
static const RegisterCall<&TutorialTrigger::OnButtonClick> clicks("TutorialTrigger.OnButtonClick");

void TutorialTrigger::TriggerStage() {
    TutorialManager* tutorials = TutorialManager::Instance();
    if (tutorials && StageToTrigger) tutorials->OnStageTrigger(*StageToTrigger);
}

}  // namespace vexa
