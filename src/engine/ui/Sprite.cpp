#include "engine/ui/Sprite.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Palette.h"
#include "engine/ui/Drawing.h"

namespace engine {

std::span<const std::string_view> NamesOf(SpriteShape) {
    static constexpr std::string_view names[] = {"Box", "Ellipse", "Path", "Icon", "Sprite"};
    return names;
}

namespace {

using SpriteMap = std::map<std::string, std::unique_ptr<Sprite>, std::less<>>;

SpriteMap LoadAll() {
    SpriteMap sprites;
    for (const std::string& file : Files::List("sprites")) {
        if (file.ends_with("/inline")) continue;  // this file only says which sprite has which number: see Inline
        const Json all = Files::ReadJson(Files::Content() / (file + ".json"));
        for (const auto& [name, json] : all.Fields()) {
            Problems problems;
            sprites[name] = std::make_unique<Sprite>(FromJson<Sprite>(json, &problems));
            for (const std::string& problem : problems) LogError(file + ".json: " + name + ": " + problem);
        }
    }
    return sprites;
}

SpriteMap& All() {
    static auto& sprites = *new SpriteMap(LoadAll());
    return sprites;
}

std::unique_ptr<Sprite> IconSprite(std::string_view icon) {
    auto sprite = std::make_unique<Sprite>();
    SpriteLayer layer;
    layer.Shape = SpriteShape::Icon;
    layer.Icon = icon;
    layer.Fill = Color{};  // white
    sprite->Layers.push_back(std::move(layer));
    return sprite;
}

// Makes "car-marlowe" from the sprite called "car-*". If the sprite has dyed layers, the name ends with their colour,
// as in "part-cog-yellow".
std::unique_ptr<Sprite> SpriteByPattern(std::string_view name) {
    for (std::size_t dash = name.find('-'); dash != name.npos; dash = name.find('-', dash + 1)) {
        const auto pattern = All().find(std::string(name.substr(0, dash + 1)) + "*");
        if (pattern == All().end()) continue;
        const std::string_view rest = name.substr(dash + 1);
        auto sprite = std::make_unique<Sprite>(*pattern->second);
        for (SpriteLayer& layer : sprite->Layers) {
            if (const std::size_t star = layer.Sprite.find('*'); star != std::string::npos)
                layer.Sprite.replace(star, 1, rest);
            if (!layer.Dyed) continue;
            const Color dye = Palette::Get(rest);
            for (std::optional<Color>* color : {&layer.Fill, &layer.FillTo, &layer.Stroke})
                if (*color) *color = **color * dye;
        }
        return sprite;
    }
    return nullptr;
}

}  // namespace

Sprite* Sprite::Find(std::string_view name) {
    constexpr std::string_view iconPrefix = "icon:";
    const auto found = All().find(name);
    if (found != All().end()) return found->second.get();
    const bool isIcon = name.starts_with(iconPrefix);
    std::unique_ptr<Sprite> made = isIcon ? IconSprite(name.substr(iconPrefix.size())) : SpriteByPattern(name);
    if (!made) LogWarning("no sprite is called \"" + std::string(name) + "\"");
    // An unknown name is kept, too, with null. So the next search finds the null, and logs nothing.
    return (All()[std::string(name)] = std::move(made)).get();
}

Sprite* Sprite::FindIfAny(std::string_view name) {
    const auto found = All().find(name);
    return found == All().end() ? nullptr : found->second.get();
}

Sprite* Sprite::Inline(int number) {
    static const Json names = Files::ReadJson(Files::Content() / "sprites/inline.json");
    const std::string& name = names[std::to_string(number)].AsString();
    return name.empty() ? nullptr : Find(name);
}

bool Sprite::DependsOnHeight() const {
    return std::any_of(Layers.begin(), Layers.end(), [](const SpriteLayer& layer) {
        return layer.FillTo.has_value() || layer.Shape != SpriteShape::Box;
    });
}

// Pictures that code draws take long, so only one of them is worked on in each frame. After that, this is false until
// the next frame.
static bool mayDrawByCode = true;

void Sprite::AllowNext() { mayDrawByCode = true; }

// Returns true when the sprite can be drawn now, and false when it must wait for a later frame. For a picture that code
// draws, this also does the preparing part of the work.
static bool GetReadyToDraw(const Sprite& sprite, bool mayTakeLong) {
    if (!IsDrawnByCode(sprite)) return true;
    if (!mayTakeLong || !mayDrawByCode) return false;
    mayDrawByCode = false;
    const bool mustWait = PrepareDrawing(sprite);  // true when preparing was enough work for this frame
    return !mustWait;
}

const Sprite::Picture& Sprite::Draw(Vector2 size, float scale, bool greyscale, bool exactly, bool mayTakeLong) {
    const int generation = Atlas::Instance().Generation();
    std::erase_if(_pictures, [=](const auto& picture) { return picture->Generation != generation; });
    // Looks for the existing picture whose size is nearest to the wanted one.
    const float limit = exactly ? 0.5f : 1e9f;  // pixels: a picture that differs as much or more isn't taken
    const Picture* nearest = nullptr;
    float leastDifference = limit;
    for (const auto& picture : _pictures) {
        if (picture->Greyscale != greyscale) continue;
        const float inWidth = std::abs(picture->Size.X * picture->Scale - size.X * scale);
        const float inHeight = std::abs(picture->Size.Y * picture->Scale - size.Y * scale);
        // The borders of a sliced sprite aren't stretched with it. So another scale would show there, and counts much.
        const float inBorders = IsSliced() ? std::abs(picture->Scale - scale) * 100 : 0.0f;
        const float difference = std::max({inWidth, inHeight, inBorders});
        if (difference >= leastDifference) continue;
        leastDifference = difference;
        nearest = picture.get();
    }
    if (nearest) return *nearest;

    if (!GetReadyToDraw(*this, mayTakeLong)) {
        static const Picture late{.IsLate = true};
        return late;
    }

    const float longest = (std::max(size.X, size.Y) + 2 * MarginAt(size)) * scale;
    // Larger pictures are drawn with this many pixels and stretched.
    const float most = std::min(Finest > 0 ? Finest : 1e9f, Atlas::Instance().LongestPicture());
    const float drawnScale = longest > most ? scale * (most / longest) : scale;
    const Drawing drawing = DrawSprite(*this, size, drawnScale, greyscale);
    auto picture = std::make_shared<Picture>();
    picture->Area = Atlas::Instance().Add(drawing.Width(), drawing.Height(), drawing.Pixels(), drawing.RowLength());
    picture->Size = size;
    picture->Margin = MarginAt(size);
    picture->Scale = scale;  // as asked for, so that it is found again
    picture->Greyscale = greyscale;
    picture->Generation = Atlas::Instance().Generation();
    _pictures.push_back(picture);
    return *picture;
}

}  // namespace engine
