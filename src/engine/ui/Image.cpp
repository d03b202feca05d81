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
    constexpr Vector2 AsksForNone{-1, -1};
    const engine::Sprite* sprite = Sprite.empty() ? nullptr : engine::Sprite::Find(Sprite);
    return sprite ? sprite->Size : AsksForNone;
}

std::size_t Image::ContentKey() { return std::hash<std::string>{}(Sprite); }

bool Image::TakeChanged() {
    Look look{.Sprite = Sprite,
              .Kind = Kind,
              .FillAmount = FillAmount,
              .FillMethod = FillMethod,
              .FillReversed = FillReversed,
              .KeepAspect = KeepAspect,
              .Greyscale = Greyscale,
              .BottomTint = BottomTint};
    // A new Tint usually needs no new painting, because the canvas applies Tint to the finished shape. But when there
    // is a BottomTint, Paint blends the two tints into the shape.
    if (BottomTint) look.TopTint = Tint;
    if (look == _shown) return false;
    _shown = std::move(look);
    return true;
}

// Leaves only the part of the last quad that a clock's hand passes, from the top on. `amount` is 1 for a whole turn.
// The part is a fan of quads, each with two corners in the middle.
static void CutRadial(std::vector<PaintedQuad>& quads, float amount, bool reversed) {
    const PaintedQuad whole = quads.back();
    quads.pop_back();
    const Vector2 half = (whole.Corners[2] - whole.Corners[0]) * 0.5f, center = whole.Corners[0] + half;
    const Vector2 uvHalf = (whole.Uv[2] - whole.Uv[0]) * 0.5f, uvCenter = whole.Uv[0] + uvHalf;
    // The place on the rectangle's edge to which the hand points after `turn` of a whole turn. Its X and Y go from -1
    // to 1, whatever the rectangle's size.
    const auto edgeAt = [&](float turn) {
        const float angle = turn * 2 * Pi * (reversed ? -1.0f : 1.0f);
        const Vector2 direction{std::sin(angle), std::cos(angle)};
        return direction / std::max(std::abs(direction.X), std::abs(direction.Y));
    };
    // The fan is folded where the hand passes the rectangle's corners, which it does at odd eighths of its turn.
    std::vector<float> folds{0};
    for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f})
        if (corner < amount) folds.push_back(corner);
    folds.push_back(amount);
    for (std::size_t i = 0; i + 1 < folds.size(); ++i) {
        const Vector2 a = edgeAt(folds[i]), b = edgeAt(folds[i + 1]);
        PaintedQuad part = whole;
        part.Corners = {center, center + a * half, center + b * half, center};
        part.Uv = {uvCenter, uvCenter + a * uvHalf, uvCenter + b * uvHalf, uvCenter};
        quads.push_back(part);
    }
}

// Leaves only `amount` of the rectangle from `min` to `max`: its left or lower part, or the opposite one if `reversed`.
static void CutStraight(std::vector<PaintedQuad>& quads, Vector2 min, Vector2 max, float amount, bool isHorizontal,
                        bool reversed) {
    // Only one side is cut. A sprite may have a shadow, which lies outside the rectangle. So on the three other sides,
    // the area that is kept reaches far out.
    constexpr Vector2 beyond{999, 999};  // units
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
    engine::Sprite* sprite = Sprite.empty() ? nullptr : engine::Sprite::Find(Sprite);
    const bool isUnknown = !Sprite.empty() && !sprite;
    if (isUnknown) return;

    // The corners of the rectangle that is painted, relative to the pivot.
    Vector2 min = -(GetRect().PivotPoint() * size), max = min + size;
    if (sprite && KeepAspect) {
        const float scale = std::min(size.X / sprite->Size.X, size.Y / sprite->Size.Y);
        const Vector2 room = size - sprite->Size * scale;
        min += room * 0.5f;
        max = min + sprite->Size * scale;
    }
    const float amount = Kind == ImageKind::Filled ? Clamp01(FillAmount) : 1;
    if (max.X - min.X < 0.01f || max.Y - min.Y < 0.01f || amount == 0) return;

    if (!sprite)
        painter.AddPlain(min, max);
    else if (sprite->IsSliced() && Kind != ImageKind::Simple)
        painter.AddSliced(*sprite, min, max, Greyscale);
    else
        painter.AddSprite(*sprite, min, max, Greyscale);

    const bool isRadial = FillMethod == engine::FillMethod::Radial;
    if (amount < 1 && !isRadial)
        CutStraight(painter.Quads, min, max, amount, FillMethod == engine::FillMethod::Horizontal, FillReversed);
    if (amount < 1 && isRadial && painter.Quads.size() == 1)  // a sliced sprite has more, and stays whole
        CutRadial(painter.Quads, amount, FillReversed);

    if (!BottomTint) return;
    // Tint is blended in without its opacity. The canvas applies that opacity later, together with the opacity of the
    // CanvasGroups to which this image belongs.
    const auto tintAt = [&](float y) { return Lerp(*BottomTint, Tint.WithAlpha(1), (y - min.Y) / (max.Y - min.Y)); };
    for (PaintedQuad& quad : painter.Quads) {
        quad.Bottom = tintAt(quad.Corners[0].Y);
        quad.Top = tintAt(quad.Corners[1].Y);
        quad.KeepsColor = true;
    }
}

}  // namespace engine
