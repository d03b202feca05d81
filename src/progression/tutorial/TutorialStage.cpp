#include "progression/tutorial/TutorialStage.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<TutorialStage> registered("TutorialStage");

void TutorialStage::GoTo(std::size_t step) {
    if (step >= Steps.size()) return;
    CurrentStep = Steps[step];
    CurrentStep->OnTrigger(*this);
}

void TutorialStage::StartStage() { GoTo(0); }

// Not called at the last step: there, the TutorialManager ends the stage.
void TutorialStage::NextStep() {
    const auto current = std::ranges::find(Steps, CurrentStep.Get(), &Ref<TutorialStep>::Get);
    GoTo(static_cast<std::size_t>(current - Steps.begin()) + 1);
}

bool TutorialStage::IsAtLastStep() const { return !Steps.empty() && CurrentStep.Get() == Steps.back().Get(); }

}  // namespace vexa
