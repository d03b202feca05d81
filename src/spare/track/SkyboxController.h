#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"

namespace vexa {

// Keeps the sky around the camera that is looking.
class SkyboxController : public Component {
public:
    Ref<Camera> targetCamera;
    Ref<Object> targetSkybox;  // moved along with the camera, but always at height 0
    std::string _themename;

    // Null when the scene has none.
    static SkyboxController* Instance();

    // Only notes the theme. The camera gets the theme's colour when ChangeTarget or ChangeSkyColor is called.
    void ChangeThemeName(std::string_view name) { _themename = name; }
    void ChangeTarget(Camera& camera);
    // Gives the camera the theme's colour. It is seen where the camera draws no sky.
    void ChangeSkyColor();

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("targetCamera", &SkyboxController::targetCamera);
        type.Field("targetSkybox", &SkyboxController::targetSkybox);
    }
};

}  // namespace vexa
