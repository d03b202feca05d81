#include "progression/tutorial/TutorialStep.h"

#include "engine/base/Localization.h"

namespace vexa {

static RegisterComponent<TutorialStep> registered("TutorialStep");

std::string TutorialStep::Message() const { return Localization::Translate("Tutorial/" + LocalizationTerm); }

// A lesson mustn't stay over the page because what follows it is broken.
void TutorialStep::OnCompletion() try {
    if (CompletionAction) CompletionAction();
} catch (const std::exception& failure) {
    LogError("After the lesson " + Id + ": " + failure.what());
}

}  // namespace vexa
