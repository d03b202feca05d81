#include "spare/debug/SanboxInitializer.h"

#include "debug/sandbox/SandboxPrefabHolder.h"

namespace vexa {

static const RegisterComponent<SanboxInitializer> registered("SanboxInitializer");

void SanboxInitializer::OnStart() { Sandbox = SandboxPrefabHolder::PlaceGround(Sandbox); }

}  // namespace vexa
