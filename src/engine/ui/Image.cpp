#include "engine/ui/Image.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Template.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Rect.h"

namespace engine {

static RegisterComponent<Image> registered("Image");

std::span<const std::string_view> NamesOf(ImageKind) {
    static constexpr std::string_view names[] = {"Simple", "Sliced", "Filled"};
    return names;
}

std::span<const std::string_view> NamesOf(FillMethod) {
    static constexpr std::string_view names[] = {"Horizontal", "Vertical", "Radial"};
    return names;
}

Vector2 Image::PreferredSize() {
    const engine::Sprite* sprite = Sprite.empty() ? nullptr : engine::Sprite::Find(Sprite);
    return sprite ? sprite->Size : Vector2{-1, -1};  // negative: the picture asks for no size
}

std::size_t Image::ContentKey() { return std::hash<std::string>{}(Sprite); }

bool Image::TakeChanged() {
    // Without a BottomTint, the tint is put on later and changes no shape.
    Look look{Sprite,     Kind,         FillAmount,
              FillMethod, FillReversed, KeepAspect,
              Greyscale,  BottomTint,   BottomTint ? Tint : Color{}};
    if (look == _shown) return false;
    _shown = std::move(look);
    return true;
}

// The part of a quad that a clock's hand has passed since the top, as a fan of thin quads.
static void CutRadial(std::vector<PaintedQuad>& quads, float amount, bool reversed) {
    const PaintedQuad whole = quads.back();
    quads.pop_back();
    const Vector2 half = (whole.Corners[2] - whole.Corners[0]) * 0.5f, center = whole.Corners[0] + half;
    const Vector2 uvHalf = (whole.Uv[2] - whole.Uv[0]) * 0.5f, uvCenter = whole.Uv[0] + uvHalf;
    // Where the hand meets the edge of a square from -1 to 1, after this part of its turn.
    const auto edge = [&](float turn) {
        const float angle = turn * 2 * Pi * (reversed ? -1.0f : 1.0f);
        const Vector2 direction{std::sin(angle), std::cos(angle)};
        return direction / std::max(std::abs(direction.X), std::abs(direction.Y));
    };
    // The hand meets the rectangle's corners at odd eighths of its turn.
    std::vector<float> stops{0};
    for (float turn : {0.125f, 0.375f, 0.625f, 0.875f})
        if (turn < amount) stops.push_back(turn);
    stops.push_back(amount);
    for (std::size_t i = 0; i + 1 < stops.size(); ++i) {
        const Vector2 a = edge(stops[i]), b = edge(stops[i + 1]);
        PaintedQuad part = whole;
        part.Corners = {center, center + a * half, center + b * half, center};
        part.Uv = {uvCenter, uvCenter + a * uvHalf, uvCenter + b * uvHalf, uvCenter};
        quads.push_back(part);
    }
}

static void CutStraight(std::vector<PaintedQuad>& quads, Vector2 min, Vector2 max, float amount, bool isHorizontal,
                        bool reversed) {
    constexpr Vector2 beyond{999, 999};  // units: the edges that aren't cut keep the sprite's shadow
    Vector2 from = min - beyond, to = max + beyond;
    const Vector2 filled = (max - min) * amount;
    float Vector2::* const axis = isHorizontal ? &Vector2::X : &Vector2::Y;
    if (reversed)
        from.*axis = (max - filled).*axis;
    else
        to.*axis = (min + filled).*axis;
    for (PaintedQuad& quad : quads) Crop(quad, from, to);
}

void Image::Paint(Painter& painter, Vector2 size) {
    const Vector2 pivot = GetRect().PivotPoint();
    Vector2 min = -(pivot * size), max = min + size;
    engine::Sprite* sprite = Sprite.empty() ? nullptr : engine::Sprite::Find(Sprite);
    if (!Sprite.empty() && !sprite) return;
    if (sprite && KeepAspect) {
        const float scale = std::min(size.X / sprite->Size.X, size.Y / sprite->Size.Y);
        const Vector2 room = size - sprite->Size * scale;
        min += room * 0.5f;
        max = min + sprite->Size * scale;
    }
    if (max.X - min.X < 0.01f || max.Y - min.Y < 0.01f) return;

    const float amount = Clamp01(FillAmount);
    if (Kind == ImageKind::Filled && amount == 0) return;
    if (sprite && sprite->IsSliced() && Kind != ImageKind::Simple) {
        painter.AddSliced(*sprite, min, max, Greyscale);
    } else if (sprite) {
        painter.AddSprite(*sprite, min, max, Greyscale);
    } else {
        painter.AddPlain(min, max);
    }

    if (Kind == ImageKind::Filled && amount < 1) {
        if (FillMethod != engine::FillMethod::Radial)
            CutStraight(painter.Quads, min, max, amount, FillMethod == engine::FillMethod::Horizontal, FillReversed);
        else if (painter.Quads.size() == 1)  // a sliced sprite has more, and stays whole
            CutRadial(painter.Quads, amount, FillReversed);
    }
    if (!BottomTint) return;
    // The tint's own opacity comes in later, with that of the groups above.
    const auto blend = [&](float y) { return Lerp(*BottomTint, Tint.WithAlpha(1), (y - min.Y) / (max.Y - min.Y)); };
    for (PaintedQuad& quad : painter.Quads) {
        quad.Top = blend(quad.Corners[1].Y);
        quad.Bottom = blend(quad.Corners[0].Y);
        quad.KeepsColor = true;
    }
}

}  // namespace engine
