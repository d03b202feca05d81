#include "menu/team/StateTeamViewBase.h"

#include "core/widgets/ScreenDebugMessages.h"
#include "menu/team/StateTeamView.h"

namespace vexa {

StateTeamView& StateTeamViewBase::TeamView() const { return static_cast<StateTeamView&>(*_mainState); }

void StateTeamViewBase::OnStateActivated() {
    StateChildView::OnStateActivated();
    TeamView().Show(*this);
}

// Doesn't hide the page: the team page does that when it shows another one, or when it is out of sight itself.
void StateTeamViewBase::EndState() {
    UIStateBase::EndState();
    ScreenDebugMessages::Log(Name() + ".EndState()", "general");
}

static bool IsOfTeam(StateBase& state) { return dynamic_cast<StateTeamViewBase*>(&state) != nullptr; }

void StateTeamViewBase::OnStateParented(StateBase& childState) {
    if (!IsOfTeam(childState)) TeamView().OnCovered(childState);
}

void StateTeamViewBase::OnChildStateEnded(StateBase& childState) {
    if (!IsOfTeam(childState)) TeamView().OnUncovered(childState);
}

void StateTeamViewBase::OnBackPressed() {
    const bool isLowestPage = ParentState == _mainState;
    if (isLowestPage)
        TeamView().OnBackPressed();
    else
        EndState();
}

}  // namespace vexa
