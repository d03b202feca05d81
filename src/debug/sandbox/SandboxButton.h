#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Opens one of the test grounds.
class SandboxButton : public Component {
public:
    int selection = 0;  // index in SandboxPrefabHolder::Sandboxes
    Ref<Text> inspTrackNameLabel;

    void SetButtonName(const std::string& name);
    void ButtonOnClick();

    static void Describe(auto& type) {
        type.Field("selection", &SandboxButton::selection);
        type.Field("inspTrackNameLabel", &SandboxButton::inspTrackNameLabel);
    }
};

}  // namespace vexa
