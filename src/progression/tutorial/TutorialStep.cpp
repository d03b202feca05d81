#include "progression/tutorial/TutorialStep.h"

#include "engine/base/Localization.h"

namespace vexa {

static RegisterComponent<TutorialStep> registered("TutorialStep");

std::string TutorialStep::Message() const { return Localization::Translate("Tutorial/" + LocalizationTerm); }

// When an action after the lesson fails, the lesson must still leave the page.
void TutorialStep::OnCompletion() try {
    if (CompletionAction) CompletionAction();
} catch (const std::exception& failure) {
    LogError("After the lesson " + Id + ": " + failure.what());
}

}  // namespace vexa
