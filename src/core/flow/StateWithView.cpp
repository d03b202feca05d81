#include "core/flow/StateWithView.h"

#include "engine/scene/Call.h"

namespace vexa {

static const RegisterCall<&StateBase::Close> closes("StateBase.Close");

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
