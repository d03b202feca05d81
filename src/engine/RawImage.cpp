/*
 * Draws a picture, plain or with rounded corners, as quads placed about the pivot. Changed
 * compares the source and its UV rectangle with those of the last call and remembers them for the
 * next.
 */
#include "engine/RawImage.h"

#include <algorithm>
#include <cmath>

#include "engine/Painter.h"
#include "engine/Rect.h"
#include "engine/Template.h"

namespace engine {

static RegisterComponent<RawImage> registered("RawImage");

bool RawImage::Changed() {
    const bool changed = _shown != Source || !(_shownUv == Uv);
    _shown = Source;
    _shownUv = Uv;
    return changed;
}

void RawImage::Paint(Painter& painter, Vector2 size) {
    if (!Source) return;
    painter.Picture = Source;
    const Vector2 min = -(GetRect().PivotPoint() * size), max = min + size;
    const auto add = [&](Vector2 low, Vector2 high, Vector2 topLow, Vector2 topHigh) {
        const auto uv = [&](Vector2 p) {
            const Vector2 part{(p.X - min.X) / size.X, (p.Y - min.Y) / size.Y};
            return Vector2{Uv.X, Uv.Y} + part * Vector2{Uv.Width, Uv.Height};
        };
        PaintedQuad& quad = painter.Add(low, high, uv(low), uv(high));
        quad.Corners = {low, topLow, topHigh, high};
        // Each corner gets its UV from its place in the whole rectangle, so the picture runs on
        // unbroken from column to column.
        for (std::size_t i = 0; i < 4; ++i) quad.Uv[i] = uv(quad.Corners[i]);
    };
    // Half the shorter side is the limit: a size of 100 by 20 with a Radius of 30 gets 10.
    const float radius = std::min({Radius, size.X / 2, size.Y / 2});
    if (radius <= 0) return add(min, {max.X, min.Y}, {min.X, max.Y}, max);

    // Columns as high as the rounded outline, the middle in one piece.
    constexpr int steps = 12;
    // How far the outline lies inside the upper and lower edges. With a radius of 12 it is 12 at
    // the outer side (angle 0) and 0 where the straight edge begins (90 degrees).
    const auto inset = [&](float angle) { return radius * (1 - std::sin(angle)); };
    for (int i = 0; i < steps; ++i) {
        const float a = Pi / 2 * static_cast<float>(i) / steps, b = Pi / 2 * static_cast<float>(i + 1) / steps;
        const float x0 = radius * (1 - std::cos(a)), x1 = radius * (1 - std::cos(b));
        const float y0 = inset(a), y1 = inset(b);
        add({min.X + x0, min.Y + y0}, {min.X + x1, min.Y + y1}, {min.X + x0, max.Y - y0}, {min.X + x1, max.Y - y1});
        add({max.X - x1, min.Y + y1}, {max.X - x0, min.Y + y0}, {max.X - x1, max.Y - y1}, {max.X - x0, max.Y - y0});
    }
    add({min.X + radius, min.Y}, {max.X - radius, min.Y}, {min.X + radius, max.Y}, {max.X - radius, max.Y});
}

}  // namespace engine
