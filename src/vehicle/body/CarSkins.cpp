#include "vehicle/body/CarSkins.h"

#include <algorithm>
#include <map>

#include "engine/base/Application.h"
#include "engine/ui/Drawing.h"
#include "engine/ui/Sprite.h"
#include "vehicle/body/BodySkin.h"

namespace vexa {

using namespace engine;

namespace {

// A skin is a picture in red, green and blue: each colour stands for one of the body's three paints. All parts of the
// body have their place on it. The car's left side lies in the upper half, its right side in the lower one.
//
// Some skins have a print besides: a smaller picture of the same kind, which takes the place of the skin in a square on
// the front doors. Each car model has its doors elsewhere, so the two pictures are joined for each model.

constexpr int SkinSize = 512;  // pixels across a skin

// Turns a drawing's pixel into a texture's. In drawings, colours are multiplied by their opacity, and red and blue
// stand the other way round.
std::uint32_t ToTextureColor(std::uint32_t color) {
    const std::uint32_t alpha = color >> 24;
    if (alpha == 0) return 0;
    const auto withoutOpacity = [alpha](std::uint32_t channel) { return std::min(channel * 255 / alpha, 255u); };
    const std::uint32_t red = withoutOpacity(color >> 16 & 0xff);
    const std::uint32_t green = withoutOpacity(color >> 8 & 0xff);
    const std::uint32_t blue = withoutOpacity(color & 0xff);
    return alpha << 24 | blue << 16 | green << 8 | red;
}

// A square on a car's side.
struct PrintSquare {
    Vector2 Middle;  // X is the car's z, Y the height
    float Half = 0;  // from the middle to each edge
};

// The largest square that a front door has room for. On a car without doors it lies in the middle of the side.
PrintSquare RoomForPrint(const BodySkin& skin) {
    constexpr float Largest = 0.29f;  // metres from the square's middle to its edge
    // Metres that stay free around the square.
    constexpr float AboveDoorEdge = 0.09f, AbovePlate = 0.045f, AboveFloor = 0.0225f, BelowShoulder = 0.0225f;
    constexpr float BesideGaps = 0.045f;
    const CarBodyDesign& design = skin.Design();
    // Doors lists the gaps between door and body from the front. The front door lies between the first two.
    const bool hasDoor = design.Doors.size() > 1;
    const float front = hasDoor ? design.Doors[0] : Largest, back = hasDoor ? design.Doors[1] : -Largest;
    const float middle = (front + back) / 2;

    float low = design.Floor + (hasDoor ? AboveDoorEdge : AboveFloor);
    // The square lies higher than the plates on the door. Only narrow strips may cover some of it.
    for (const BodyPlate& plate : design.Plates) {
        constexpr float BroadestStrip = 0.1f;  // metres
        const bool coversMiddle = plate.On == BodySide::Flank && std::abs(plate.At.X - middle) < plate.Size.X / 2;
        if (coversMiddle && plate.Size.Y > BroadestStrip)
            low = std::max(low, plate.At.Y + plate.Size.Y / 2 + AbovePlate);
    }
    const float shoulder = std::min(skin.ShoulderAt(middle - Largest), skin.ShoulderAt(middle + Largest));
    const float high = shoulder - design.Bevel - BelowShoulder;
    const float halfHeight = (high - low) / 2, halfLength = (front - back) / 2 - BesideGaps;
    return {{middle, (low + high) / 2}, std::min({Largest, halfHeight, halfLength})};
}

// The colour of a place, mixed from the four pixels around it. `at` runs from 0 to 1 across and up the picture.
Color Sample(const Texture& texture, Vector2 at) {
    // Pixels from the middle of the first one. Stays before the last pixel, so that there is a next one to mix with.
    const auto pixelAt = [](float share, int count) {
        const auto size = static_cast<float>(count);
        return std::clamp(share * size - 0.5f, 0.0f, size - 1.001f);
    };
    const float x = pixelAt(at.X, texture.Width()), y = pixelAt(at.Y, texture.Height());
    const int left = static_cast<int>(x), low = static_cast<int>(y);
    const auto row = [&](int up) {
        return Lerp(texture.GetPixel(left, low + up), texture.GetPixel(left + 1, low + up), x - std::floor(x));
    };
    return Lerp(row(0), row(1), y - std::floor(y));
}

std::shared_ptr<Texture> PrintOnDoors(const Texture& skin, const Texture& print, const BodySkin& body) {
    const std::shared_ptr<Texture> made = Texture::Create(skin.Width(), skin.Height());
    made->GetPixels() = skin.GetPixels();
    const PrintSquare square = RoomForPrint(body);
    for (int x = 0; x < made->Width(); ++x) {
        const float along = (static_cast<float>(x) + 0.5f) / static_cast<float>(made->Width());
        const float z = body.FlankAt({along, 0}).X;  // the same for the whole column
        if (std::abs(z - square.Middle.X) > square.Half) continue;
        for (int y = 0; y < made->Height(); ++y) {
            const float up = (static_cast<float>(y) + 0.5f) / static_cast<float>(made->Height());
            Vector2 at = (body.FlankAt({along, up}) - square.Middle) / square.Half;  // -1 and 1 are the square's edges
            if (std::abs(at.Y) > 1) continue;
            const bool isLeftSide = up > 0.5f;
            if (isLeftSide) at.X = -at.X;  // on this side, the car's nose points to the left
            made->SetPixel(x, y, Sample(print, (at + Vector2{1, 1}) * 0.5f));
        }
    }
    made->Apply();
    return made;
}

}  // namespace

std::shared_ptr<Texture> CarSkins::Draw(const engine::Sprite& sprite, int width) {
    const Drawing drawing =
        DrawSprite(sprite, sprite.Size, static_cast<float>(width) / sprite.Size.X, /*greyscale=*/false);
    std::shared_ptr<Texture> texture = Texture::Create(drawing.Width(), drawing.Height());
    for (int y = 0; y < drawing.Height(); ++y) {
        const std::uint32_t* from = drawing.Pixels() + static_cast<std::ptrdiff_t>(y) * drawing.RowLength();
        const std::ptrdiff_t row = drawing.Height() - 1 - y;  // drawings start at the top
        std::transform(from, from + drawing.Width(), texture->GetPixels().begin() + row * drawing.Width(),
                       ToTextureColor);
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

const engine::Sprite* CarSkins::FindDoorPrint(const std::string& name) {
    return engine::Sprite::FindIfAny(name + "-print");
}

std::shared_ptr<Texture> CarSkins::Load(const std::string& name, const CarValues& values) {
    const std::shared_ptr<Texture> skin = Load(name);
    const engine::Sprite* print = FindDoorPrint(name);
    if (!skin || !print) return skin;
    static std::map<std::pair<std::string, std::string>, std::shared_ptr<Texture>> known;  // by skin and car model
    std::shared_ptr<Texture>& worn = known[{name, values.File}];
    if (!worn) worn = PrintOnDoors(*skin, *Draw(*print, static_cast<int>(print->Size.X)), BodySkin(values));
    return worn;
}

}  // namespace vexa
