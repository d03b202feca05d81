/*
 * Draws a sprite into a square texture, turning its rows and colour order into those of textures,
 * and keeps the result for later calls with the same name.
 */
#include "vehicle/CarSkins.h"

#include <map>

#include "engine/Drawing.h"
#include "engine/Sprite.h"

namespace vexa {

using namespace engine;

namespace {

constexpr int Size = 512;

// Drawings hold blue first and start at the top.
void CopyRow(const std::uint32_t* from, std::uint32_t* to) {
    for (int x = 0; x < Size; ++x) {
        const std::uint32_t color = from[x];
        // Swaps red and blue and makes the pixel opaque: 0x00112233 becomes 0xff332211.
        to[x] = 0xff000000 | (color & 0xff00) | (color & 0xff) << 16 | (color >> 16 & 0xff);
    }
}

}  // namespace

std::shared_ptr<Texture> CarSkins::Load(const std::string& name) {
    static std::map<std::string, std::shared_ptr<Texture>> known;
    const auto found = known.find(name);
    if (found != known.end()) return found->second;
    const Sprite* sprite = Sprite::Find(name);
    // Remembers the failure too, so an unknown name isn't searched for again.
    if (!sprite) return known[name] = nullptr;

    // The scale comes from the width alone, 2 for a sprite 256 wide. The loop below reads 512
    // rows, so the sprite must be at least as high as wide.
    const Drawing drawing = DrawSprite(*sprite, sprite->Size, Size / sprite->Size.X, false);
    std::shared_ptr<Texture> texture = Texture::Create(Size, Size);
    std::vector<std::uint32_t>& pixels = texture->GetPixels();
    for (int y = 0; y < Size; ++y)
        CopyRow(drawing.Pixels() + static_cast<std::ptrdiff_t>(y) * drawing.RowLength(),
                pixels.data() + static_cast<std::ptrdiff_t>(Size - 1 - y) * Size);
    texture->Apply();
    return known[name] = texture;
}

}  // namespace vexa
