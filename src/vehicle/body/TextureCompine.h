#pragma once

#include "engine/graphics/Texture.h"
#include "vehicle/body/DecalData.h"

namespace vexa::TextureUtils {

// Puts square pictures into a larger one.
class TextureCompine {
public:
    // A new picture as large as that texture, all of one colour.
    static std::shared_ptr<engine::Texture> ClearTexture(const engine::Texture& texture,
                                                         engine::Color color = {0, 0, 0, 0});
    // Stamps `texture` onto a square of `bottom`. Pixels of `texture` that aren't fully transparent replace those of
    // `bottom`, without blending; what would lie outside `bottom` is left out. `position` is the upper right corner of
    // the square, in pixels from the lower left corner of `bottom`. `rotation` turns the picture within the square,
    // which stays where it is.
    static engine::Texture& CompineTexture(const engine::Texture& texture, Vector2 position, engine::Texture& bottom,
                                           TextureRotation rotation);
};

}  // namespace vexa::TextureUtils
