#include "engine/shapes/Polygon.h"

#include <polyclipping/clipper.hpp>

namespace engine {

namespace {

constexpr double Scale = 10000;  // units in a metre: the clipping library knows only whole numbers

using ClipperPath = ClipperLib::Path;
using ClipperLib::Paths;

ClipperPath ToPath(const Polygon& polygon) {
    ClipperPath path;
    for (const IntPoint& point : polygon) path.emplace_back(point.X, point.Y);
    return path;
}
ClipperPath ToPath(const std::vector<Vector2>& polygon) {
    ClipperPath path;
    for (const Vector2 p : polygon) path.emplace_back(std::llround(p.X * Scale), std::llround(p.Y * Scale));
    return path;
}
template <class Outlines>
Paths ToPaths(const Outlines& outlines) {
    Paths paths;
    for (const auto& outline : outlines) paths.push_back(ToPath(outline));
    return paths;
}
Polygons ToPolygons(const Paths& paths) {
    Polygons polygons;
    for (const ClipperPath& path : paths) {
        Polygon& polygon = polygons.emplace_back();
        for (const auto& point : path) polygon.push_back({point.X, point.Y});
    }
    return polygons;
}
Vector2 ToVector(const ClipperLib::IntPoint& point) {
    return {static_cast<float>(static_cast<double>(point.X) / Scale),
            static_cast<float>(static_cast<double>(point.Y) / Scale)};
}
std::vector<Vector2> ToVectors(const ClipperPath& path) {
    std::vector<Vector2> points;
    for (const auto& point : path) points.push_back(ToVector(point));
    return points;
}

// Above 0 when the way from `a` through `b` to `c` turns left, and below 0 when it turns right.
float Turn(Vector2 a, Vector2 b, Vector2 c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X); }

// Makes a hole a part of the outline round it. For that, a cut joins the hole's rightmost corner to a corner of the
// outline.
void CutOpen(std::vector<Vector2>& outline, const std::vector<Vector2>& hole) {
    const auto start = std::ranges::max_element(hole, {}, &Vector2::X);
    const Vector2 from = *start;
    // True when a straight cut between `from` and `to`, a corner of the outline, crosses no edge of the outline.
    const auto isFree = [&](Vector2 to) {
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
            if (a == to || b == to) continue;
            // The edge from `a` to `b` and the cut cross when each has its ends on different sides of the other.
            const bool isEdgeOnBothSidesOfCut = Turn(from, to, a) * Turn(from, to, b) < 0;
            const bool isCutOnBothSidesOfEdge = Turn(a, b, from) * Turn(a, b, to) < 0;
            if (isEdgeOnBothSidesOfCut && isCutOnBothSidesOfEdge) return false;
        }
        return true;
    };
    // True when the hole lies on the inner side of the outline at the corner `i`. The outline runs anticlockwise, so
    // its inner side is on the left. At the end of an earlier cut, the outline passes the same point twice, as two
    // corners. Only one of these two corners has the hole on its left, and the new cut must lead to that one.
    const auto seesHole = [&](std::size_t i) {
        const Vector2 corner = outline[i], next = outline[(i + 1) % outline.size()];
        const Vector2 previous = outline[(i + outline.size() - 1) % outline.size()];
        const bool isLeftBefore = Turn(previous, corner, from) > 0, isLeftAfter = Turn(corner, next, from) > 0;
        // At a corner that points outwards, the inner side lies to the left of both edges. At one that points inwards,
        // it lies to the left of at least one edge.
        const bool pointsOutwards = Turn(previous, corner, next) > 0;
        return pointsOutwards ? isLeftBefore && isLeftAfter : isLeftBefore || isLeftAfter;
    };
    // The cut leads from the hole to the right, to the nearest corner of the outline that it can reach.
    std::size_t best = outline.size();
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 corner = outline[i];
        const bool isNearest = best == outline.size() || Distance(corner, from) < Distance(outline[best], from);
        if (corner.X >= from.X && isNearest && seesHole(i) && isFree(corner)) best = i;
    }
    if (best == outline.size()) return;  // only when outlines cross: the hole is filled then
    // From the corner `best`, the outline now goes over to the hole, once round the hole, and back to that corner.
    std::vector<Vector2> inserted(start, hole.end());
    inserted.insert(inserted.end(), hole.begin(), start + 1);
    inserted.push_back(outline[best]);
    outline.insert(outline.begin() + static_cast<std::ptrdiff_t>(best) + 1, inserted.begin(), inserted.end());
}

// Fills an outline that runs anticlockwise: cuts off one corner after the other, and adds each as a triangle.
void Fill(const std::vector<Vector2>& outline, Mesh& mesh) {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    std::vector<std::uint32_t> rest;
    for (const Vector2 point : outline) {
        rest.push_back(static_cast<std::uint32_t>(rest.size()));
        mesh.Add({{point.X, point.Y, 0}, {0, 0, -1}, 0xffffffff, {}});
    }
    // True when the corner can be cut off: its triangle with both neighbours holds no other corner.
    const auto isEar = [&](std::size_t i) {
        const Vector2 a = outline[rest[(i + rest.size() - 1) % rest.size()]], b = outline[rest[i]];
        const Vector2 c = outline[rest[(i + 1) % rest.size()]];
        if (Turn(a, b, c) <= 0) return false;
        return std::ranges::none_of(rest, [&](std::uint32_t k) {
            const Vector2 p = outline[k];
            return p != a && p != b && p != c && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 && Turn(c, a, p) >= 0;
        });
    };
    while (rest.size() >= 3) {
        std::size_t ear = 0;
        while (ear < rest.size() && !isEar(ear)) ++ear;
        const bool found = ear < rest.size();
        if (!found) ear = 0;  // only corners without area are left: they are taken out, but make no triangles
        const std::uint32_t a = rest[(ear + rest.size() - 1) % rest.size()], b = rest[ear];
        const std::uint32_t c = rest[(ear + 1) % rest.size()];
        if (found) mesh.Triangle(first + a, first + c, first + b);  // clockwise, seen along z
        rest.erase(rest.begin() + static_cast<std::ptrdiff_t>(ear));
    }
}

}  // namespace

Polygons OffsetPolygon(const Polygon& path, double margin, JoinKind join, EndKind end, double miterLimit) {
    // In the order of JoinKind and EndKind.
    constexpr ClipperLib::JoinType joins[] = {ClipperLib::jtSquare, ClipperLib::jtRound, ClipperLib::jtMiter};
    constexpr ClipperLib::EndType ends[] = {ClipperLib::etClosedPolygon, ClipperLib::etClosedLine,
                                            ClipperLib::etOpenButt, ClipperLib::etOpenSquare, ClipperLib::etOpenRound};
    ClipperLib::ClipperOffset offsetter(miterLimit);
    offsetter.AddPath(ToPath(path), joins[static_cast<int>(join)], ends[static_cast<int>(end)]);
    Paths solution;
    offsetter.Execute(solution, margin);
    return ToPolygons(solution);
}

static Polygons Clip(const Paths& subject, const Paths& by, ClipperLib::ClipType how, ClipperLib::PolyFillType fill) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(subject, ClipperLib::ptSubject, true);
    clipper.AddPaths(by, ClipperLib::ptClip, true);
    Paths solution;
    clipper.Execute(how, solution, fill, fill);
    return ToPolygons(solution);
}

Polygons SubtractPolygons(const Polygons& what, const Polygon& from) {
    return Clip({ToPath(from)}, ToPaths(what), ClipperLib::ctDifference, ClipperLib::pftEvenOdd);
}

Polygons UniteWithin(const Polygons& polygons, const Polygon& frame) {
    // By the rule "NonZero", polygons that overlap count as one area.
    return Clip(ToPaths(polygons), {ToPath(frame)}, ClipperLib::ctIntersection, ClipperLib::pftNonZero);
}

std::vector<std::vector<Vector2>> UnitePolygons(const std::vector<std::vector<Vector2>>& polygons) {
    Paths solution;
    ClipperLib::SimplifyPolygons(ToPaths(polygons), solution, ClipperLib::pftNonZero);
    std::vector<std::vector<Vector2>> united;
    for (const ClipperPath& path : solution) united.push_back(ToVectors(path));
    return united;
}

Mesh FillPolygons(const std::vector<std::vector<Vector2>>& outlines) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(ToPaths(outlines), ClipperLib::ptSubject, true);
    ClipperLib::PolyTree tree;
    clipper.Execute(ClipperLib::ctUnion, tree, ClipperLib::pftEvenOdd, ClipperLib::pftEvenOdd);
    Mesh mesh;
    for (const ClipperLib::PolyNode* node = tree.GetFirst(); node; node = node->GetNext()) {
        if (node->IsHole()) continue;
        std::vector<Vector2> outline = ToVectors(node->Contour);
        std::vector<std::vector<Vector2>> holes;
        for (const ClipperLib::PolyNode* hole : node->Childs) holes.push_back(ToVectors(hole->Contour));
        // The rightmost hole comes first. The cut of each hole leads to the right, and may end at a hole that lies
        // there: by then, that hole is a part of the outline.
        std::ranges::sort(holes, std::greater{},
                          [](const auto& hole) { return std::ranges::max(hole, {}, &Vector2::X).X; });
        for (const auto& hole : holes) CutOpen(outline, hole);
        Fill(outline, mesh);
    }
    return mesh;
}

}  // namespace engine
