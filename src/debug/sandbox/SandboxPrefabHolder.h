#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The test grounds, and which one was chosen. The object outlives the scene in which the choice was made.
class SandboxPrefabHolder : public Component {
public:
    // True when the chosen ground replaces the one that a sandbox scene brings. When false, the scene keeps its ground.
    bool Sandbox = false;
    std::string inspSandboxButtonPrefab;  // unused
    int selection = 0;                    // index in Sandboxes
    std::vector<std::string> Sandboxes;   // templates of the grounds

    // Null when no scene has brought a holder.
    static SandboxPrefabHolder* Instance();
    // Replaces `own`, the ground that the scene has brought, by the chosen ground. Returns the ground that the scene
    // has from now on: still `own` when `Sandbox` is false.
    static Object* PlaceGround(Object* own);

    void OnCreated() override { Owner().Persist(); }

    static void Describe(auto& type) {
        using H = SandboxPrefabHolder;
        type.Field("Sandbox", &H::Sandbox);
        type.Field("inspSandboxButtonPrefab", &H::inspSandboxButtonPrefab);
        type.Field("selection", &H::selection);
        type.Field("Sandboxes", &H::Sandboxes);
    }
};

}  // namespace vexa
