#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Listed.h"

namespace engine {

// A flat picture in the world, standing in its object's x-y plane: markers, signs, blob shadows.
class SpriteRenderer : public Listed<SpriteRenderer> {
public:
    std::shared_ptr<engine::Texture> Texture;  // null for a plain rectangle
    Color Tint;
    Vector2 Size{1, 1};  // metres
    Blend Blending = Blend::Alpha;
    // 0 shows the whole picture. Above 0 the picture is cut to a round spot with a soft rim: the larger the value, the
    // wider the rim. At 1 the rim reaches the middle, and above 1 the middle itself is more transparent.
    float Softness = 0;
    // The glow of a lamp that shines along its object's z. It always looks round, and fades as the lamp turns aside.
    bool IsLamp = false;
    // Metres by which the picture counts as nearer to the eye than it is. Uneven ground then doesn't cut a picture that
    // lies on it.
    float Lift = 0;

    static void Describe(auto& type) {
        type.Field("Tint", &SpriteRenderer::Tint);
        type.Field("Size", &SpriteRenderer::Size);
        type.Field("Blending", &SpriteRenderer::Blending);
        type.Field("Softness", &SpriteRenderer::Softness);
        type.Field("IsLamp", &SpriteRenderer::IsLamp);
        type.Field("Lift", &SpriteRenderer::Lift);
    }
};

}  // namespace engine
