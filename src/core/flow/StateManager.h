#pragma once

#include <initializer_list>

#include "core/flow/StateBase.h"

namespace vexa {

// A stack of states. Pushing one makes the active state its parent; ending it gives control back.
// Misuse of the stack throws std::logic_error and, except in EndChildStates, leaves the stack as it was.
class StateManager : public StateBase {
public:
    Ref<StateBase> ActiveState;
    bool Debugging = false;  // nothing reads it yet

    // Pushes the state. Null is only logged.
    void SetActiveState(StateBase* nextState);
    using StateBase::EndState;
    void EndState(StateBase& currentState);
    void EndActiveState();
    // Ends states until one of `toState` is active. It must be one of the eight topmost states: otherwise
    // those eight are ended, and this throws.
    void EndChildStates(std::initializer_list<StateBase*> toState);
    StateBase* GetActiveState() const { return ActiveState; }

    void OnBackPressed() override;
    // Hands the event to the active state. Returns the state that handled it; null when none did.
    StateBase* OnEvent(std::string_view eventName, const EventParameters& eventParameters = {}) override;
    void UpdateState() override;
    void FixedUpdateState() override;
    void LateUpdateState() override;
};

}  // namespace vexa
