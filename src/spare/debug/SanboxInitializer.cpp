#include "spare/debug/SanboxInitializer.h"

#include "debug/sandbox/SandboxPrefabHolder.h"

namespace vexa {

static const RegisterComponent<SanboxInitializer> registered("SanboxInitializer");

// Keeps the scene's own test ground, unless another one was chosen in the menu.
void SanboxInitializer::OnStart() { Sandbox = SandboxPrefabHolder::PlaceGround(Sandbox); }

}  // namespace vexa
