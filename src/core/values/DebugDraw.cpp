#include "core/values/DebugDraw.h"

#include <stdexcept>

#include "engine/graphics/effects/DebugLines.h"

namespace vexa {

void DebugDraw::DrawCross(Vector3 position, Color color, float crossSize, int type) {
    if (type != 0 && type != 1) throw std::invalid_argument("Illegal cross type " + std::to_string(type));
    const float s = crossSize;
    // Type 0 lies diagonally, type 1 along the axes.
    const Vector3 first = type == 0 ? Vector3{s, 0, s} : Vector3{0, 0, s};
    const Vector3 second = type == 0 ? Vector3{s, 0, -s} : Vector3{s, 0, 0};
    DebugLines::Add(position - first, position + first, color);
    DebugLines::Add(position - second, position + second, color);
}

void DebugDraw::DrawLine(Vector3 startPoint, Vector3 endPoint, Color color) {
    constexpr float CrossSize = 2;
    constexpr int Diagonal = 0;
    DebugLines::Add(startPoint, endPoint, color);
    DrawCross(startPoint, color, CrossSize, Diagonal);
    DrawCross(endPoint, color, CrossSize, Diagonal);
}

}  // namespace vexa
