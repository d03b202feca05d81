#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Marks places in the world for developers; see engine/DebugLines.h.
struct DebugDraw {
    // Flat on the ground, reaching that far from its middle: type 0 diagonal, 1 along the axes.
    static void DrawCross(Vector3 position, Color color, float crossSize, int type);
    // Draws the line with a cross at each end.
    static void DrawLine(Vector3 startPoint, Vector3 endPoint, Color color);
};

}  // namespace vexa
