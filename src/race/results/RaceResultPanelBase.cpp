#include "race/results/RaceResultPanelBase.h"

#include "engine/scene/Call.h"

namespace vexa {

static RegisterCall<&RaceResultPanelBase::OnMenuButtonClicked> menu("RaceResultPanel.OnMenuButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnNextRaceButtonClicked> next("RaceResultPanel.OnNextRaceButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnRestartButtonClicked> restart("RaceResultPanel.OnRestartButtonClicked");

static void Run(const RaceResultPanelBase::Action& action, const char* otherwise) {
    if (action)
        action();
    else
        Log(otherwise);
}

void RaceResultPanelBase::OnMenuButtonClicked() { Run(BackToMenuAction, "Menu Action not assigned"); }
void RaceResultPanelBase::OnNextRaceButtonClicked() { Run(NextRaceAction, "Next Race not assigned"); }
void RaceResultPanelBase::OnRestartButtonClicked() { Run(RestartAction, "Restart not assigned"); }

}  // namespace vexa
