/*
 * Gives states their default behaviour: the back key ends a state, ending goes through its
 * manager, and an event that no override handles climbs the ParentState links. An override of
 * EndState has to call the base, or the state stays on the stack.
 */
#include "core/flow/StateBase.h"

#include "core/flow/StateManager.h"
#include "engine/scene/Call.h"

namespace vexa {

static const RegisterCall<&StateBase::Close> closes("StateBase.Close");

void StateBase::OnBackPressed() { EndState(); }

void StateBase::Close() {
    while (State == StateParented) StateManager->EndActiveState();  // ends the pages over this one
    // This page is active now, unless it has ended itself when the last page over it ended.
    if (State == StateActive) OnBackPressed();
}

void StateBase::EndState() {
    // Does nothing for a state that was never pushed, because SetActiveState is what sets the
    // manager.
    if (StateManager) StateManager->EndState(*this);
}

StateBase* StateBase::OnEvent(std::string_view eventName, const EventParameters& eventParameters) {
    return ParentState ? ParentState->OnEvent(eventName, eventParameters) : nullptr;
}

void StateBase::SetViewRootVisible(bool visible) {
    if (ViewRoot) ViewRoot->SetActive(visible);
}

bool IsActiveState(const StateBase* state) {
    const vexa::StateManager* manager = state ? state->StateManager.Get() : nullptr;
    // Without a manager `active` is null as well, so the warning below ends with an empty name.
    const StateBase* active = manager ? manager->ActiveState.Get() : nullptr;
    if (state && active == state) return true;
    LogWarning((state ? state->Name() : "null") + " should be active. Active state is " +
               (active ? active->Name() : ""));
    return false;
}

void ExecuteIfThisIsActiveState(const StateBase* state, const std::function<void()>& callback) {
    if (IsActiveState(state) && callback) callback();
}

}  // namespace vexa
