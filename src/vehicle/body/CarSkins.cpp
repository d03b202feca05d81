#include "vehicle/body/CarSkins.h"

#include <algorithm>
#include <map>

#include "engine/base/Application.h"
#include "engine/ui/Drawing.h"
#include "engine/ui/Sprite.h"

namespace vexa {

using namespace engine;

namespace {

constexpr int SkinSize = 512;

// Drawings hold premultiplied colours, blue first.
std::uint32_t ToStraight(std::uint32_t color) {
    const std::uint32_t alpha = color >> 24;
    if (alpha == 0) return 0;
    const auto channel = [&](int shift) { return std::min((color >> shift & 0xff) * 255 / alpha, 255u); };
    return alpha << 24 | channel(0) << 16 | channel(8) << 8 | channel(16);
}

}  // namespace

std::shared_ptr<Texture> CarSkins::Draw(const engine::Sprite& sprite, int width) {
    const Drawing drawing = DrawSprite(sprite, sprite.Size, static_cast<float>(width) / sprite.Size.X, false);
    std::shared_ptr<Texture> texture = Texture::Create(drawing.Width(), drawing.Height());
    for (int y = 0; y < drawing.Height(); ++y) {
        const std::uint32_t* from = drawing.Pixels() + static_cast<std::ptrdiff_t>(y) * drawing.RowLength();
        const std::ptrdiff_t row = drawing.Height() - 1 - y;  // drawings start at the top
        std::transform(from, from + drawing.Width(), texture->GetPixels().begin() + row * drawing.Width(), ToStraight);
    }
    texture->Apply();
    return texture;
}

std::shared_ptr<Texture> CarSkins::Load(const std::string& name) {
    if (Application::IsHeadless()) return nullptr;
    static std::map<std::string, std::shared_ptr<Texture>> known;
    const auto found = known.find(name);
    if (found != known.end()) return found->second;
    const engine::Sprite* sprite = engine::Sprite::Find(name);
    return known[name] = sprite ? Draw(*sprite, SkinSize) : nullptr;
}

}  // namespace vexa
