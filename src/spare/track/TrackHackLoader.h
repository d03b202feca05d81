#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// Puts a box of scenery and a sky into a scene.
class TrackHackLoader : public Component {
public:
    std::string EnvironmentBoxPrefab, SkyboxPrefab;  // templates
    Vector3 BoxRotation;
    std::string LayerName = "Default";       // the box's layer
    Ref<Object> EnvironmentBoxGO, SkyboxGO;  // made from the templates at the start

    void OnStart() override;

    static void Describe(auto& type) {
        using T = TrackHackLoader;
        type.Field("EnvironmentBoxPrefab", &T::EnvironmentBoxPrefab);
        type.Field("SkyboxPrefab", &T::SkyboxPrefab);
        type.Field("BoxRotation", &T::BoxRotation);
        type.Field("LayerName", &T::LayerName);
    }
};

}  // namespace vexa
