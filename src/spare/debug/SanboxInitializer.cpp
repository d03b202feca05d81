#include "spare/debug/SanboxInitializer.h"

#include "debug/sandbox/SandboxPrefabHolder.h"

namespace vexa {

static const RegisterComponent<SanboxInitializer> registered("SanboxInitializer");

// Replaces the scene's own ground if another one was chosen. `Sandbox` is the scene's ground from then on.
void SanboxInitializer::OnStart() { Sandbox = SandboxPrefabHolder::PlaceGround(Sandbox); }

}  // namespace vexa
