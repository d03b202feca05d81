/*
 * Ties the visibility of the view's object to its place in the stack: it is switched on when the
 * state is activated or uncovered, and off when it is covered or ended. InitializeState is a
 * separate step that the activation neither calls nor checks.
 */
#include "core/flow/StateChildView.h"

#include "core/widgets/ScreenDebugMessages.h"
#include "engine/ui/Canvas.h"

namespace vexa {

void StateChildView::InitializeState(StateBase& mainView) {
    _mainState = &mainView;
    // The canvas is optional, and enabling it doesn't activate the object: OnStateActivated does
    // that.
    if (auto* canvas = Owner().Get<engine::Canvas>()) canvas->SetEnabled(true);
    _isInitialized = true;
    ScreenDebugMessages::Log(Name() + ".InitializeState()", "general");
}

void StateChildView::OnStateActivated() {
    UIStateBase::OnStateActivated();
    Owner().SetActive(true);
    ScreenDebugMessages::Log(Name() + ".OnStateActivated()", "general");
}

void StateChildView::EndState() {
    UIStateBase::EndState();
    Owner().SetActive(false);
    ScreenDebugMessages::Log(Name() + ".EndState()", "general");
}

// Hidden while another state lies above it.
void StateChildView::OnStateParented(StateBase&) { Owner().SetActive(false); }

void StateChildView::OnChildStateEnded(StateBase&) { Owner().SetActive(true); }

}  // namespace vexa
