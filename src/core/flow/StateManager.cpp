/*
 * Keeps the stack as a chain: ActiveState is the top, and ParentState leads from each state to the
 * one below. SetActiveState pushes and EndState pops. Both bring the links and State values up to
 * date before they call their last hook, so that hook may itself push or end a state. Updates,
 * events and the back key go to the top state.
 */
#include "core/flow/StateManager.h"

#include <algorithm>
#include <stdexcept>

#include "core/ports/Tutorial.h"
#include "core/sound/SoundManager.h"

namespace vexa {

void StateManager::SetActiveState(StateBase* nextState) {
    if (!nextState) {
        LogError("SetActiveState(null)");
        return;
    }
    if (nextState->State == StateActive)
        throw std::logic_error("StateManager: SetActiveState called for active state " + nextState->Name());
    StateBase* current = ActiveState;
    // A state that lies further down can't be pushed again: the stack would close into a ring. The message names this
    // state first, and then the active one.
    for (const StateBase* below = current; below; below = below->ParentState)
        if (below == nextState)
            throw std::logic_error("StateManager: SetActiveState (" + nextState->Name() + ") called for parent state " +
                                   current->Name());

    nextState->StateManager = this;
    nextState->ParentState = current;
    if (current) {
        current->State = StateParented;
        // ActiveState still points to the covered state here, but its State is already parented,
        // so ending it from this hook throws.
        current->OnStateParented(*nextState);
    }
    nextState->State = StateActive;
    ActiveState = nextState;
    nextState->OnStateActivated();
}

void StateManager::EndState(StateBase& currentState) {
    if (currentState.State != StateActive)
        throw std::logic_error("StateManager: EndState called for inactive state " + currentState.Name() +
                               " (state = " + std::string(currentState.State) + ")");
    currentState.State = StateEnded;
    StateBase* parent = currentState.ParentState;
    // Once cut from the chain, the ended state can be pushed again, and its events no longer climb
    // to the former parent.
    currentState.ParentState = nullptr;
    ActiveState = parent;
    if (!parent) return;
    parent->State = StateActive;
    parent->OnChildStateEnded(currentState);
}

void StateManager::EndActiveState() {
    if (!ActiveState) throw std::logic_error("StateManager: EndActiveState() called while ActiveState is not set");
    // Calls the state's own virtual EndState, so that overrides can hide their view. The base
    // version then comes back to EndState(StateBase&) above, which pops it.
    ActiveState->EndState();
}

void StateManager::EndChildStates(std::initializer_list<StateBase*> toState) {
    constexpr int Passes = 8;  // no stack of states is ever higher than that
    for (int pass = 0; pass < Passes; ++pass) {
        // The check comes before each ending, so a wanted state can have at most seven others over
        // it: passes 0 to 6 end those, and pass 7 finds it active.
        const bool isReached = std::ranges::find(toState, ActiveState.Get()) != toState.end();
        if (isReached) return;
        EndActiveState();
    }
    throw std::logic_error("Error ending child states in " + Name());
}

void StateManager::OnBackPressed() {
    if (!ActiveState || !Ask<Tutorial>().MayLeave()) return;
    const StateBase* before = ActiveState;
    ActiveState->OnBackPressed();
    // Stays silent when the state kept itself on top, for example because its override ignored the
    // key.
    if (ActiveState != before) SoundManager::PlayUISound("UI_main_btn_back");
}

StateBase* StateManager::OnEvent(std::string_view eventName, const EventParameters& eventParameters) {
    return ActiveState ? ActiveState->OnEvent(eventName, eventParameters) : nullptr;
}

void StateManager::UpdateState() {
    if (ActiveState) ActiveState->UpdateState();
}

void StateManager::FixedUpdateState() {
    if (ActiveState) ActiveState->FixedUpdateState();
}

void StateManager::LateUpdateState() {
    if (ActiveState) ActiveState->LateUpdateState();
}

}  // namespace vexa
