#include "social/team/StateTeamViewBase.h"

#include "social/team/StateTeamView.h"

namespace vexa {

StateTeamView& StateTeamViewBase::TeamView() const { return static_cast<StateTeamView&>(*_mainState); }

void StateTeamViewBase::OnStateParented(StateBase& childState) {
    StateChildView::OnStateParented(childState);
    // Another page of the team needs the team screen around it; a page of another screen doesn't.
    if (!dynamic_cast<StateTeamViewBase*>(&childState)) TeamView().SetViewRootVisible(false);
}

void StateTeamViewBase::OnChildStateEnded(StateBase& childState) {
    TeamView().SetViewRootVisible(true);
    StateChildView::OnChildStateEnded(childState);
}

void StateTeamViewBase::OnBackPressed() {
    const bool isLowestPage = ParentState == _mainState;
    if (isLowestPage)
        TeamView().Close();
    else
        EndState();
}

}  // namespace vexa
