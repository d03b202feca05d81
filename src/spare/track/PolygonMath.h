#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/shapes/Polygon.h"

namespace vexa {

// Polygons on the ground, in whole metres: x and z of the world.
class PolygonMath {
public:
    static IntPoint ToIntPoint(Vector3 v) { return {static_cast<int>(v.X), static_cast<int>(v.Z)}; }
    static Vector3 ToVector3(IntPoint point) { return {static_cast<float>(point.X), 0, static_cast<float>(point.Y)}; }
    static Polygons CreateOffsetShape(const Polygon& points, float margin, JoinKind join, EndKind end) {
        return OffsetPolygon(points, static_cast<double>(margin), join, end);
    }
    static std::vector<std::vector<Vector3>> CreateOffsetShapeVectors(const Polygon& points, float margin,
                                                                      JoinKind join, EndKind end) {
        std::vector<std::vector<Vector3>> outlines;
        for (const Polygon& polygon : CreateOffsetShape(points, margin, join, end)) {
            auto& outline = outlines.emplace_back();
            for (const IntPoint point : polygon) outline.push_back(ToVector3(point));
        }
        return outlines;
    }
    // Returns what is left of `fromWhat` when the areas in `what` are cut out.
    static Polygons Substract(const Polygons& what, const Polygon& fromWhat) {
        return SubtractPolygons(what, fromWhat);
    }
};

}  // namespace vexa
