#include "race/results/RaceResultPanelBase.h"

#include "engine/scene/Call.h"
#include "engine/ui/motion/Animator.h"

namespace vexa {

static RegisterCall<&RaceResultPanelBase::OnMenuButtonClicked> menu("RaceResultPanel.OnMenuButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnNextRaceButtonClicked> next("RaceResultPanel.OnNextRaceButtonClicked");
static RegisterCall<&RaceResultPanelBase::OnRestartButtonClicked> restart("RaceResultPanel.OnRestartButtonClicked");

void RaceResultPanelBase::Leave(const Action& action, const char* otherwise) {
    if (!action) return Log(otherwise);
    if (std::exchange(_isLeaving, true)) return;
    DisableButtons();
    action();
}

Routine RaceResultPanelBase::TakeAway(Object& finish) {
    co_await Seconds(0.3f);
    if (auto* animator = finish.Get<Animator>()) animator->Play("Leave");
    co_await Seconds(0.2f);
    finish.SetActive(false);
}

void RaceResultPanelBase::OnMenuButtonClicked() { Leave(BackToMenuAction, "Menu Action not assigned"); }
void RaceResultPanelBase::OnNextRaceButtonClicked() { Leave(NextRaceAction, "Next Race not assigned"); }
void RaceResultPanelBase::OnRestartButtonClicked() { Leave(RestartAction, "Restart not assigned"); }

}  // namespace vexa
