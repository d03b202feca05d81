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
    Vector2 Size{1, 1};          // metres
    Vector2 Pivot{0.5f, 0.5f};   // the point that stands at the object's place
    Rectangle Area{0, 0, 1, 1};  // the part of the texture, from its bottom left
    bool FacesCamera = false;
    bool IsLit = false;
    Blend Blending = Blend::Alpha;
    float Softness = 0;  // above it a round spot of light, and 1 is as soft as can be
    int Order = 0;       // among sprites: higher ones lie on top

    static void Describe(auto& type) {
        type.Field("Tint", &SpriteRenderer::Tint);
        type.Field("Size", &SpriteRenderer::Size);
        type.Field("Pivot", &SpriteRenderer::Pivot);
        type.Field("FacesCamera", &SpriteRenderer::FacesCamera);
        type.Field("IsLit", &SpriteRenderer::IsLit);
        type.Field("Blending", &SpriteRenderer::Blending);
        type.Field("Softness", &SpriteRenderer::Softness);
        type.Field("Order", &SpriteRenderer::Order);
    }
};

}  // namespace engine
