#include "progression/tutorial/TutorialStep.h"

#include "engine/base/Localization.h"

namespace vexa {

static RegisterComponent<TutorialStep> registered("TutorialStep");

std::string TutorialStep::Message() const { return Localization::Translate("Tutorial/" + LocalizationTerm); }

// Called when the player goes on. The tutorial must go on, too, even if the action fails.
void TutorialStep::OnCompletion() try {
    if (CompletionAction) CompletionAction();
} catch (const std::exception& failure) {
    LogError("After the lesson " + Id + ": " + failure.what());
}

}  // namespace vexa
