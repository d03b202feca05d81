#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"
#include "engine/shapes/Mesh.h"

// Flat outlines: clipping, growing and filling.
namespace engine {

// A corner in whole numbers, in a unit that the caller chooses. The functions that take Vector2 instead expect metres.
struct IntPoint {
    std::int64_t X = 0, Y = 0;
    bool operator==(const IntPoint&) const = default;
};
using Polygon = std::vector<IntPoint>;
using Polygons = std::vector<Polygon>;

// How a grown path looks at its corners.
enum class JoinKind { Square, Round, Miter };
// What the path is: the rim of an area (ClosedPolygon), a line that ends where it began (ClosedLine), or a line with
// two ends. The last three values say how the grown line looks at its ends.
enum class EndKind { ClosedPolygon, ClosedLine, OpenButt, OpenSquare, OpenRound };

// The outline of the path, grown by the margin to all sides. A negative margin shrinks a ClosedPolygon. `miterLimit` is
// how many margins a pointed corner may reach out.
Polygons OffsetPolygon(const Polygon& path, double margin, JoinKind join, EndKind end, double miterLimit = 2);
// Returns what is left of `from` when the areas in `what` are cut out. The polygons in `what` mustn't cross each other.
// A polygon inside another one is a hole: nothing is cut out there.
Polygons SubtractPolygons(const Polygons& what, const Polygon& from);
// The polygons, joined where they overlap and cut off at the frame. Holes run the other way round.
Polygons UniteWithin(const Polygons& polygons, const Polygon& frame);
// The polygons, joined where they overlap.
std::vector<std::vector<Vector2>> UnitePolygons(const std::vector<std::vector<Vector2>>& polygons);
// Triangles in the plane z = 0 that fill the outlines; an outline inside another is a hole.
Mesh FillPolygons(const std::vector<std::vector<Vector2>>& outlines);

}  // namespace engine
