#include "progression/tutorial/TutorialStep.h"

#include "engine/base/Localization.h"

namespace vexa {

static RegisterComponent<TutorialStep> registered("TutorialStep");

std::string TutorialStep::Message() const { return Localization::Translate("Tutorial/" + LocalizationTerm); }

void TutorialStep::OnCompletion() {
    if (CompletionAction) CompletionAction();
}

}  // namespace vexa
