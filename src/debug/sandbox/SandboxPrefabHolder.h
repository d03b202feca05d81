#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The test grounds, and which one was chosen. It outlives the scene in which the choice was made.
class SandboxPrefabHolder : public Component {
public:
    bool Sandbox = false;  // choose from Sandboxes; else each sandbox scene keeps its own ground
    std::string inspSandboxButtonPrefab;
    int selection = 0;
    std::vector<std::string> Sandboxes;  // templates

    // Null when no scene brought one.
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
