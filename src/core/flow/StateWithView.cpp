#include "core/flow/StateWithView.h"

namespace vexa {

void StateWithView::OnStateActivated() {
    StateBase::OnStateActivated();
    SetViewRootVisible(true);
}

void StateWithView::EndState() {
    SetViewRootVisible(false);
    StateBase::EndState();
}

// Out of sight while another state lies over it.
void StateFullView::OnStateParented(StateBase&) { SetViewRootVisible(false); }

void StateFullView::OnChildStateEnded(StateBase&) { SetViewRootVisible(true); }

}  // namespace vexa
