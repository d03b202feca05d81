#pragma once

#include "core/StateManager.h"

namespace vexa {

// For tools that wait for the game to get somewhere.
struct TestScriptHelpers {
    // Ends as soon as that state is the active one; throws when it takes longer than so many seconds.
    static Routine WaitForControllerState(Ref<StateManager> manager, Ref<StateBase> state, float timeout);
    // Opens a scene with nothing in it.
    static Routine LoadEmptyScene();
};

}  // namespace vexa
