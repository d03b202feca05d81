#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Marks places in the world for developers; see engine/graphics/effects/DebugLines.h.
struct DebugDraw {
    // Draws a flat cross whose arms are `crossSize` long: diagonal for type 0, along the axes for type 1.
    static void DrawCross(Vector3 position, Color color, float crossSize, int type);
    // Draws the line with a cross at each end.
    static void DrawLine(Vector3 startPoint, Vector3 endPoint, Color color);
};

}  // namespace vexa
