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
    // Stamps the picture onto `bottom`, without blending: pixels that aren't fully transparent replace those below, and
    // what lies outside is left out. `position` is in pixels: the picture lies to its left and below it, however it is
    // turned.
    static engine::Texture& CompineTexture(const engine::Texture& texture, Vector2 position, engine::Texture& bottom,
                                           TextureRotation rotation);
};

}  // namespace vexa::TextureUtils
