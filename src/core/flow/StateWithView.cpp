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

void StateFullView::OnStateParented(StateBase&) { SetViewRootVisible(false); }

void StateFullView::OnChildStateEnded(StateBase&) { SetViewRootVisible(true); }

}  // namespace vexa
