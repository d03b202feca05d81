#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"
#include "engine/shapes/Mesh.h"

// Flat outlines: clipping, growing and filling.
namespace engine {

// In units of the caller's choice; the Vector2 below are metres.
struct IntPoint {
    std::int64_t X = 0, Y = 0;
    bool operator==(const IntPoint&) const = default;
};
using Polygon = std::vector<IntPoint>;
using Polygons = std::vector<Polygon>;

// How a grown path looks at its corners.
enum class JoinKind { Square, Round, Miter };
// What the path is: the rim of an area, a line that ends where it began, or a line with two ends of that look.
enum class EndKind { ClosedPolygon, ClosedLine, OpenButt, OpenSquare, OpenRound };

// The outline of the path, grown by the margin to all sides. A negative margin shrinks a ClosedPolygon. `miterLimit` is
// how many margins a pointed corner may reach out.
Polygons OffsetPolygon(const Polygon& path, double margin, JoinKind join, EndKind end, double miterLimit = 2);
// `from` without what the polygons of `what` cover. Those mustn't cross each other; one inside another is a hole.
Polygons SubtractPolygons(const Polygons& what, const Polygon& from);
// The polygons, joined where they overlap and cut off at the frame. Holes run the other way round.
Polygons UniteWithin(const Polygons& polygons, const Polygon& frame);
// The polygons, joined where they overlap.
std::vector<std::vector<Vector2>> UnitePolygons(const std::vector<std::vector<Vector2>>& polygons);
// Triangles in the plane z = 0 that fill the outlines; an outline inside another is a hole.
Mesh FillPolygons(const std::vector<std::vector<Vector2>>& outlines);

}  // namespace engine
