#pragma once

#include <initializer_list>

#include "core/flow/StateBase.h"

namespace vexa {

// A stack of states. The topmost one is active. When it ends, the state below it is active again.
class StateManager : public StateBase {
public:
    Ref<StateBase> ActiveState;
    bool Debugging = false;  // nothing reads it yet

    // Puts the state on top of the stack. Throws std::logic_error when it is in the stack already. Null is only logged.
    void SetActiveState(StateBase* nextState);
    using StateBase::EndState;
    // Throws std::logic_error when `currentState` isn't active.
    void EndState(StateBase& currentState);
    // Throws std::logic_error when no state is active.
    void EndActiveState();
    // Ends the active state again and again, until one of `toState` is active. Gives up after eight states, or when
    // none is left, and throws std::logic_error.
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
