#include "core/values/DebugDraw.h"

#include <stdexcept>

#include "engine/graphics/effects/DebugLines.h"

namespace vexa {

// The types of a cross: its two lines lie diagonally, or along the axes.
static constexpr int Diagonal = 0, AlongAxes = 1;

void DebugDraw::DrawCross(Vector3 position, Color color, float crossSize, int type) {
    if (type != Diagonal && type != AlongAxes)
        throw std::invalid_argument("Illegal cross type " + std::to_string(type));
    const bool isDiagonal = type == Diagonal;
    // From the middle of the cross to the end of each line.
    const Vector3 first = isDiagonal ? Vector3{crossSize, 0, crossSize} : Vector3{0, 0, crossSize};
    const Vector3 second = isDiagonal ? Vector3{crossSize, 0, -crossSize} : Vector3{crossSize, 0, 0};
    DebugLines::Add(position - first, position + first, color);
    DebugLines::Add(position - second, position + second, color);
}

void DebugDraw::DrawLine(Vector3 startPoint, Vector3 endPoint, Color color) {
    constexpr float CrossSize = 2;  // metres
    DebugLines::Add(startPoint, endPoint, color);
    DrawCross(startPoint, color, CrossSize, Diagonal);
    DrawCross(endPoint, color, CrossSize, Diagonal);
}

}  // namespace vexa
