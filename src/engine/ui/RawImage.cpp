/*
 * Paints a texture as one quad, and tells whether texture, shown part or radius differ from the
 * last time it was asked.
 */
#include "engine/ui/RawImage.h"

#include "engine/scene/Template.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Rect.h"

namespace engine {

static RegisterComponent<RawImage> registered("RawImage");

bool RawImage::TakeChanged() {
    // Compares pointers: new pixels in the same texture are no change.
    const bool changed = _shown != Source || !(_shownUv == Uv) || _shownRadius != Radius;
    _shown = Source;
    _shownUv = Uv;
    _shownRadius = Radius;
    return changed;
}

void RawImage::Paint(Painter& painter, Vector2 size) {
    if (!Source) return;
    painter.Picture = Source;
    painter.Radius = Radius;
    // A centred pivot and a size of 100 by 40 give -50, -20.
    const Vector2 min = -(GetRect().PivotPoint() * size);
    painter.Add(min, min + size, {Uv.X, Uv.Y}, {Uv.X + Uv.Width, Uv.Y + Uv.Height});
}

}  // namespace engine
