/*
 * Hands state updates on to the track-editing state, which Initialize must have set before.
 */
#include "trackeditor/objects/StateEnvironmentMode.h"

namespace vexa {

static RegisterComponent<StateEnvironmentMode> registered("StateEnvironmentMode");

void StateEnvironmentMode::UpdateState() { _stateEditTrack->UpdateState(); }

}  // namespace vexa
