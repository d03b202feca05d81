#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The test grounds, and which one was chosen. The object outlives the scene in which the choice was made.
class SandboxPrefabHolder : public Component {
public:
    bool Sandbox = false;  // true: the ground is one of Sandboxes; false: each sandbox scene keeps its own
    std::string inspSandboxButtonPrefab;  // unused
    int selection = 0;                    // index in Sandboxes
    std::vector<std::string> Sandboxes;   // templates of the grounds

    // Null when no scene has brought a holder.
    static SandboxPrefabHolder* Instance();
    // Puts the chosen ground in place of the scene's own one. Returns the ground that then stands there.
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
