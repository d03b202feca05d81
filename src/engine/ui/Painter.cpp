#include "engine/ui/Painter.h"

#include <algorithm>

namespace engine {

// The quad's corners run clockwise from the lower left.
void Crop(PaintedQuad& quad, Vector2 from, Vector2 to) {
    const Vector2 min = quad.Corners[0], max = quad.Corners[2], uvMin = quad.Uv[0], uvMax = quad.Uv[2];
    const auto at = [&](Vector2 p) {
        const Vector2 part{(p.X - min.X) / std::max(max.X - min.X, 1e-6f),
                           (p.Y - min.Y) / std::max(max.Y - min.Y, 1e-6f)};
        return uvMin + (uvMax - uvMin) * part;
    };
    const Vector2 low{std::clamp(from.X, min.X, max.X), std::clamp(from.Y, min.Y, max.Y)};
    const Vector2 high{std::clamp(to.X, min.X, max.X), std::clamp(to.Y, min.Y, max.Y)};
    const Vector2 uvLow = at(low), uvHigh = at(high);
    quad.Corners = {low, {low.X, high.Y}, high, {high.X, low.Y}};
    quad.Uv = {uvLow, {uvLow.X, uvHigh.Y}, uvHigh, {uvHigh.X, uvLow.Y}};
}

// Returns the texel of the atlas that shows one point of the picture. The point is given in units, from the lower left
// corner of the picture, where its margin isn't counted.
static Vector2 TexelAt(const Sprite::Picture& picture, Vector2 point) {
    const float margin = picture.Margin;
    const Vector2 texelsPerUnit{static_cast<float>(picture.Area.Width) / (picture.Size.X + 2 * margin),
                                static_cast<float>(picture.Area.Height) / (picture.Size.Y + 2 * margin)};
    return Vector2{static_cast<float>(picture.Area.X), static_cast<float>(picture.Area.Y)} +
           (point + Vector2{margin, margin}) * texelsPerUnit;
}

// Returns the sprite's picture for a rectangle of this size. If the picture takes long to draw, a graphic that is new
// on the screen first appears without it, and is painted again later.
static const Sprite::Picture& DrawFor(const Painter& painter, Sprite& sprite, Vector2 size, bool greyscale) {
    const bool exactly = !painter.IsResizing, mayTakeLong = !painter.IsFirst;
    return sprite.Draw(size, painter.Scale, greyscale, exactly, mayTakeLong);
}

PaintedQuad& Painter::AddSprite(Sprite& sprite, Vector2 min, Vector2 max, bool greyscale) {
    const Vector2 size = max - min;
    const Sprite::Picture& picture = DrawFor(*this, sprite, size, greyscale);
    if (picture.IsLate) {
        IsUnfinished = true;
        return Add(min, min, {}, {});  // of no size: nothing shows
    }
    const Atlas::Area area = picture.Area;
    // The picture may have been drawn for another size. Then it is stretched, and its margin with it.
    const float margin = picture.Margin * size.X / picture.Size.X;
    // The clear texels around the picture are drawn, too: they smooth its edges when it is turned.
    const float edge = margin + 1 / picture.Scale;
    return Add(min - Vector2{edge, edge}, max + Vector2{edge, edge},
               {static_cast<float>(area.X - 1), static_cast<float>(area.Y - 1)},
               {static_cast<float>(area.X + area.Width + 1), static_cast<float>(area.Y + area.Height + 1)});
}

void Painter::AddSliced(Sprite& sprite, Vector2 min, Vector2 max, bool greyscale) {
    const Vector2 size = max - min;
    const auto [left, top, right, bottom] = sprite.Border;
    // The picture is only as large as its borders need. Between them it has 4 units, which are stretched. A picture
    // that changes along its height can't be stretched so, and is drawn at full height.
    const Vector2 least{left + right + 4, top + bottom + 4};
    const Vector2 drawn{std::min(size.X, least.X), sprite.DependsOnHeight() ? size.Y : std::min(size.Y, least.Y)};
    const Sprite::Picture& picture = DrawFor(*this, sprite, drawn, greyscale);
    if (picture.IsLate) {
        IsUnfinished = true;
        return;
    }
    const float margin = picture.Margin + 1 / picture.Scale;

    // A graphic that is smaller than its borders shows them shrunk by these factors.
    const float fitX = std::min(1.0f, size.X / std::max(1.0f, left + right));
    const float fitY = std::min(1.0f, size.Y / std::max(1.0f, top + bottom));
    // The edges of the three columns and rows: on the canvas (x, y) and in the picture (u, v), both in units.
    const float x[4] = {min.X - margin, min.X + left * fitX, max.X - right * fitX, max.X + margin};
    const float y[4] = {min.Y - margin, min.Y + bottom * fitY, max.Y - top * fitY, max.Y + margin};
    const Vector2 end = picture.Size;
    const float u[4] = {-margin, left * fitX, end.X - right * fitX, end.X + margin};
    const float v[4] = {-margin, bottom * fitY, end.Y - top * fitY, end.Y + margin};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            if (x[column + 1] - x[column] < 0.001f || y[row + 1] - y[row] < 0.001f) continue;
            Add({x[column], y[row]}, {x[column + 1], y[row + 1]}, TexelAt(picture, {u[column], v[row]}),
                TexelAt(picture, {u[column + 1], v[row + 1]}));
        }
}

}  // namespace engine
