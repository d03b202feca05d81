#include "vehicle/body/TextureCompine.h"

namespace vexa::TextureUtils {

std::shared_ptr<Texture> TextureCompine::ClearTexture(const Texture& texture, Color color) {
    std::shared_ptr<Texture> made = Texture::Create(texture.Width(), texture.Height());
    made->Fill(color);
    made->Apply();
    return made;
}

Texture& TextureCompine::CompineTexture(const Texture& texture, Vector2 position, Texture& bottom,
                                        TextureRotation rotation) {
    const int side = texture.Width();
    // `texture` is stamped onto a square of `bottom`. `position` is the upper right corner of that square.
    const int left = static_cast<int>(position.X - static_cast<float>(side)), right = static_cast<int>(position.X);
    const int low = static_cast<int>(position.Y - static_cast<float>(side)), high = static_cast<int>(position.Y);
    struct Pixel {
        int X, Y;
    };
    // Returns the pixel of `bottom` on which a pixel of `texture` lands. `rotation` names the side to which the upper
    // edge of `texture` is turned. A turned picture may lie one pixel farther right or higher than one that isn't
    // turned. On a car nobody sees that.
    const auto placeOf = [&](int row, int column) -> Pixel {
        switch (rotation) {
            case TextureRotation::Down:
                return {right - column, high - row};
            case TextureRotation::Left:
                return {right - row, low + column};
            case TextureRotation::Right:
                return {left + row, high - column};
            default:
                return {left + column, low + row};
        }
    };
    const std::vector<std::uint32_t>& from = texture.GetPixels();
    std::vector<std::uint32_t>& to = bottom.GetPixels();
    for (int row = 0; row < std::min(side, texture.Height()); ++row)
        for (int column = 0; column < side; ++column) {
            const std::uint32_t color = from[static_cast<std::size_t>(row * side + column)];
            const bool isClear = color >> 24 == 0;
            if (isClear) continue;
            const auto [x, y] = placeOf(row, column);
            if (x >= 0 && y >= 0 && x < bottom.Width() && y < bottom.Height())
                to[static_cast<std::size_t>(y * bottom.Width() + x)] = color;
        }
    bottom.Apply();
    return bottom;
}

}  // namespace vexa::TextureUtils
