#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Listed.h"

namespace engine {

// The sun: shines along its object's z axis. When several are enabled, the one that was enabled last counts. When none
// is enabled, a plain light without shadows falls from a direction that never changes.
class Light : public Listed<Light> {
public:
    engine::Color Color{1.0f, 0.86f, 0.66f, 1};
    float Intensity = 2.0f;
    bool CastsShadows = true;
    float ShadowDistance = 84;  // metres from the camera
    float ShadowStrength = 1;

    static Light* Sun();

    static void Describe(auto& type) {
        type.Field("Color", &Light::Color);
        type.Field("Intensity", &Light::Intensity);
        type.Field("CastsShadows", &Light::CastsShadows);
        type.Field("ShadowDistance", &Light::ShadowDistance);
        type.Field("ShadowStrength", &Light::ShadowStrength);
    }
};

}  // namespace engine
