#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Shows the versions of the game and its server.
class SettingsPanel : public Component {
public:
    Ref<Text> inspClientVersion, inspServerVersion;

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("inspClientVersion", &SettingsPanel::inspClientVersion);
        type.Field("inspServerVersion", &SettingsPanel::inspServerVersion);
    }
};

}  // namespace vexa
