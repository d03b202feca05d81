#pragma once

#include <any>
#include <functional>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "core/flow/GameEvent.h"
#include "core/popups/QuietScreen.h"

namespace vexa {

class StateManager;

using EventParameters = std::vector<std::any>;

// One screen, overlay or phase of play. A scene's controller keeps its states in a stack, and calls UpdateState
// and the like only for the top one. As a QuietScreen, a state can hold back messages that the player hasn't asked for.
class StateBase : public Component, public QuietScreen {
public:
    static constexpr std::string_view StateUndefined = "undefined";
    static constexpr std::string_view StateActive = "active";
    static constexpr std::string_view StateParented = "parented";  // another state lies over it
    static constexpr std::string_view StateEnded = "ended";

    Ref<vexa::StateManager> StateManager;  // the stack that holds this state
    Ref<Object> ViewRoot;                  // optional root of the state's view
    bool CanReturnToPrevious = false;      // nothing reads it yet
    Ref<StateBase> ParentState;            // the state below this one in the stack
    std::string_view State = StateUndefined;

    virtual void OnStateActivated() {}
    virtual void OnStateParented(StateBase& childState) {}
    virtual void OnChildStateEnded(StateBase& childState) {}
    virtual void OnBackPressed();
    // Called by the X of a page. Closes all states that lie over the page, and then the page itself. The back key
    // closes only the topmost state.
    void Close();
    virtual void EndState();
    // Returns the state that handled the event: this one, or the nearest parent that does; null when none did.
    virtual StateBase* OnEvent(std::string_view eventName, const EventParameters& eventParameters = {});
    virtual void UpdateState() {}
    virtual void FixedUpdateState() {}
    virtual void LateUpdateState() {}

    void SetViewRootVisible(bool visible);

    static void Describe(auto& type) {
        type.Field("ViewRoot", &StateBase::ViewRoot);
        type.Field("CanReturnToPrevious", &StateBase::CanReturnToPrevious);
    }
};

// False, with a warning, when the state is covered by another or belongs to no stack.
bool IsActiveState(const StateBase* state);
// For buttons: a tap on a covered screen does nothing.
void ExecuteIfThisIsActiveState(const StateBase* state, const std::function<void()>& callback);

}  // namespace vexa
