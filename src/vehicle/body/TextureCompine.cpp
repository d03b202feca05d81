#include "vehicle/body/TextureCompine.h"

namespace vexa::TextureUtils {

// How x and y on the larger picture change from one column to the next, and from one row to the next one up.
struct Turn {
    int ColumnX, ColumnY, RowX, RowY;
};
// In the order of TextureRotation, which names the side to which the upper edge comes.
static constexpr Turn Turns[] = {
    {1, 0, 0, 1},    // Up
    {-1, 0, 0, -1},  // Down
    {0, 1, -1, 0},   // Left
    {0, -1, 1, 0},   // Right
};

std::shared_ptr<Texture> TextureCompine::ClearTexture(const Texture& texture, Color color) {
    std::shared_ptr<Texture> made = Texture::Create(texture.Width(), texture.Height());
    made->Fill(color);
    made->Apply();
    return made;
}

Texture& TextureCompine::CompineTexture(const Texture& texture, Vector2 position, Texture& bottom,
                                        TextureRotation rotation) {
    const auto [columnX, columnY, rowX, rowY] = Turns[static_cast<std::size_t>(rotation)];
    const int side = texture.Width();
    // The stamped picture lies to the left of the position and below it. So where x or y rises from pixel to pixel, the
    // first pixel is a side's length before the position; where it falls, at the position.
    const auto begin = [side](float end, bool rises) {
        return static_cast<int>(end - static_cast<float>(rises ? side : 0));
    };
    const int firstX = begin(position.X, columnX + rowX > 0), firstY = begin(position.Y, columnY + rowY > 0);
    const std::vector<std::uint32_t>& from = texture.GetPixels();
    std::vector<std::uint32_t>& to = bottom.GetPixels();
    for (int row = 0; row < std::min(side, texture.Height()); ++row)
        for (int column = 0; column < side; ++column) {
            const std::uint32_t color = from[static_cast<std::size_t>(row * side + column)];
            if (color >> 24 == 0) continue;
            const int x = firstX + column * columnX + row * rowX, y = firstY + column * columnY + row * rowY;
            if (x >= 0 && y >= 0 && x < bottom.Width() && y < bottom.Height())
                to[static_cast<std::size_t>(y * bottom.Width() + x)] = color;
        }
    bottom.Apply();
    return bottom;
}

}  // namespace vexa::TextureUtils
