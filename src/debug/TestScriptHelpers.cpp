/*
 * Coroutines that let a script wait across frames, either for a state or for a newly loaded scene.
 */
#include "debug/TestScriptHelpers.h"

#include <stdexcept>

namespace vexa {

Routine TestScriptHelpers::WaitForControllerState(Ref<StateManager> manager, Ref<StateBase> state, float timeout) {
    // A null manager ends the wait at once, without an error.
    while (manager && manager->GetActiveState() != state.Get()) {
        co_await EndOfFrame();
        timeout -= Time::Delta();
        if (timeout < 0)
            throw std::runtime_error("WaitForControllerState " + (state ? state->Name() : "null") + " timed out");
    }
}

Routine TestScriptHelpers::LoadEmptyScene() {
    World::Instance().LoadScene("EmptyScene");
    for (int frame = 0; frame < 3; ++frame) co_await NextFrame();
}

}  // namespace vexa
