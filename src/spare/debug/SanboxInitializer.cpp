#include "spare/debug/SanboxInitializer.h"

#include "debug/sandbox/SandboxPrefabHolder.h"

namespace vexa {

static const RegisterComponent<SanboxInitializer> registered("SanboxInitializer");

// `Sandbox` is the scene's own ground, and then the one that was chosen in its place, if any was.
void SanboxInitializer::OnStart() { Sandbox = SandboxPrefabHolder::PlaceGround(Sandbox); }

}  // namespace vexa
