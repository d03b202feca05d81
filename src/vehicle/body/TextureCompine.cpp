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
    using enum TextureRotation;
    const int side = texture.Width();
    const auto offset = [side](float at, bool isBefore) {
        return static_cast<int>(at - static_cast<float>(isBefore ? side : 0));
    };
    const int left = offset(position.X, rotation == Up || rotation == Right);
    const int low = offset(position.Y, rotation == Up || rotation == Left);
    const std::vector<std::uint32_t>& from = texture.GetPixels();
    std::vector<std::uint32_t>& to = bottom.GetPixels();
    for (int row = 0; row < std::min(side, texture.Height()); ++row)
        for (int column = 0; column < side; ++column) {
            const std::uint32_t color = from[static_cast<std::size_t>(row * side + column)];
            if (color >> 24 == 0) continue;
            // The picture's upper edge comes to the side that `rotation` names.
            const int x = left + (rotation == Up ? column : rotation == Down ? -column : rotation == Left ? -row : row);
            const int y = low + (rotation == Up ? row : rotation == Down ? -row : rotation == Left ? column : -column);
            if (x >= 0 && y >= 0 && x < bottom.Width() && y < bottom.Height())
                to[static_cast<std::size_t>(y * bottom.Width() + x)] = color;
        }
    bottom.Apply();
    return bottom;
}

}  // namespace vexa::TextureUtils
