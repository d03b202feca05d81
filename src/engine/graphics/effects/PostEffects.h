#pragma once

#include "engine/scene/Component.h"

namespace engine {

// Improves the picture of the camera on the same object. Edges become smooth, bright things glow, the corners darken a
// little, and the sides blur at speed (the "rush"). When this component is disabled, only glow and rush are switched
// off, because they cost most.
class PostEffects : public Component {
public:
    float Glow = 0.4f;
    float GlowFrom = 0.97f;  // brightness, 0..1, from which things glow
    float Vignette = 0.22f;
    float Richness = 1.16f;  // of colours; 1 changes nothing
    float Contrast = 0.3f;   // 0 changes nothing
    float Rush = 0;          // 0: the sides are sharp, 1: fully blurred; a FollowCamera sets it

    // False switches glow and rush off for all cameras.
    static bool AreWanted;
    // False when the player has set AreWanted himself. Else `WatchPace` switches glow and rush off when frames come
    // late.
    static bool IsAutomatic;
    // Call once a frame: counts late frames.
    static void WatchPace();

    static void Describe(auto& type) {
        type.Field("Glow", &PostEffects::Glow);
        type.Field("GlowFrom", &PostEffects::GlowFrom);
        type.Field("Vignette", &PostEffects::Vignette);
        type.Field("Richness", &PostEffects::Richness);
        type.Field("Contrast", &PostEffects::Contrast);
        type.Field("Rush", &PostEffects::Rush);
    }
};

}  // namespace engine
