#include "debug/sandbox/SandboxPrefabHolder.h"

#include <algorithm>

#include "core/values/TheOne.h"

namespace vexa {

static RegisterComponent<SandboxPrefabHolder> registered("SandboxPrefabHolder");

SandboxPrefabHolder* SandboxPrefabHolder::Instance() { return FindTheOne<SandboxPrefabHolder>(); }

// `own` is the ground that the scene has brought. It stays unless `Sandbox` is true: then the ground that was chosen
// from `Sandboxes` replaces it.
Object* SandboxPrefabHolder::PlaceGround(Object* own) {
    const SandboxPrefabHolder* holder = Instance();
    if (!holder || !holder->Sandbox || holder->Sandboxes.empty()) return own;
    const auto last = static_cast<int>(holder->Sandboxes.size()) - 1;
    Object* chosen = Instantiate(holder->Sandboxes[static_cast<std::size_t>(std::clamp(holder->selection, 0, last))]);
    if (!chosen) return own;
    if (own) own->Destroy();
    return chosen;
}

}  // namespace vexa
