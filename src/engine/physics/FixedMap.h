#pragma once

// The inside of the physics folder; only its own files include this.

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "engine/base/Math.h"
#include "engine/physics/Physics.h"

namespace engine {

// Finds what stands fixed in the world near a ray or a box. For this, the world is cut into squares, seen from above:
// columns count along x, rows along z.
class FixedMap {
public:
    struct Face {
        Vector3 A, B, C, Normal;
        LayerMask Layer;       // as a bit
        std::uint32_t Number;  // the same in all copies of this face: each square that it touches has a copy
        Collider* Owner;
    };
    // A collider that isn't made of faces.
    struct Solid {
        Bounds Box;
        LayerMask Layer;
        std::uint32_t Number;
        Collider* Owner;
    };

    static Bounds BoxOf(const Face& face) {
        const Vector3 &a = face.A, &b = face.B, &c = face.C;
        const Vector3 least{std::min({a.X, b.X, c.X}), std::min({a.Y, b.Y, c.Y}), std::min({a.Z, b.Z, c.Z})};
        const Vector3 most{std::max({a.X, b.X, c.X}), std::max({a.Y, b.Y, c.Y}), std::max({a.Z, b.Z, c.Z})};
        return {least, most};
    }
    static Bounds BoxOf(const Solid& solid) { return solid.Box; }

    // Compares all six sides at once, without branches: the processor would often guess them wrong.
    static bool Touch(const Bounds& a, const Bounds& b) {
        using Four = float __attribute__((vector_size(16)));
        static_assert(sizeof(Bounds) == 6 * sizeof(float));
        // In memory, a box is Min.X, Min.Y, Min.Z, Max.X, Max.Y, Max.Z.
        Four firstFour, lastFour;
        std::memcpy(&firstFour, &a, sizeof firstFour);
        std::memcpy(&lastFour, reinterpret_cast<const char*>(&a) + sizeof a - sizeof lastFour, sizeof lastFour);
        // Max.X of the first four and Min.Z of the last four are compared with infinity, which is always true.
        constexpr float Infinity = std::numeric_limits<float>::infinity();
        const auto startsBeforeEnd = firstFour <= Four{b.Max.X, b.Max.Y, b.Max.Z, Infinity};
        const auto endsAfterStart = lastFour >= Four{-Infinity, b.Min.X, b.Min.Y, b.Min.Z};
        return __builtin_reduce_and(startsBeforeEnd & endsAfterStart) != 0;
    }

    // Calls `meet(index)` for each index below `boxCount` at which `boxAt(index)` touches `box`. To save branches, it
    // compares 64 boxes before it calls `meet` for them.
    template <class BoxAt, class Meet>
    static void EachTouching(const Bounds& box, std::size_t boxCount, BoxAt boxAt, Meet meet) {
        for (std::size_t first = 0; first < boxCount; first += 64) {
            const std::size_t count = std::min<std::size_t>(64, boxCount - first);
            std::uint64_t touching = 0;
            for (std::size_t i = 0; i < count; ++i)
                touching |= static_cast<std::uint64_t>(Touch(boxAt(first + i), box)) << i;
            for (; touching; touching &= touching - 1)
                meet(first + static_cast<std::size_t>(std::countr_zero(touching)));
        }
    }

    explicit FixedMap(const std::vector<Collider*>& fixed);
    // False when the world is spread so far that the squares would fill the memory.
    bool IsUsable() const { return _isUsable; }

    // Follows a ray from `from` to `from + way`. `farthest` and all fractions are shares of that way. Calls
    // `found(face, fraction)` for each face that the ray meets from its front, and `meetSolid(solid, farthest)` for
    // each solid near it. Either may be called twice for the same thing. Both return the fraction up to which later
    // hits count.
    template <class Found, class MeetSolid>
    void Cast(Vector3 from, Vector3 way, LayerMask layers, float farthest, Found found, MeetSolid meetSolid) const;

    // Calls `visitFace(face, itsBox)` and `visitSolid(solid)` once for each that touches the box.
    template <class VisitFace, class VisitSolid>
    void Visit(const Bounds& box, LayerMask layers, VisitFace visitFace, VisitSolid visitSolid) const;

private:
    static constexpr float SquareSize = 8;      // metres
    static constexpr float BesideFace = 0.02f;  // metres around a ray in which Meet may still find a face
    struct Square {
        float Low = 1e30f, High = -1e30f;  // between these heights lies what touches it
        std::uint32_t FirstFace = 0, FaceCount = 0, FirstSolid = 0, SolidCount = 0;
    };

    void AddMesh(Collider& collider, std::vector<Face>& faces) const;
    // Copies into `placed` what touches the first square, then what touches the second, and so on. The members `first`
    // and `count` of a square then say where its copies are.
    template <class Thing>
    void FillSquares(const std::vector<Thing>& things, std::vector<Thing>& placed, std::uint32_t Square::* first,
                     std::uint32_t Square::* count);
    template <class Visit>
    void EachSquare(const Bounds& box, Visit visit);
    int ColumnOf(float x) const { return static_cast<int>(std::floor((x - _corner.X) / SquareSize)); }
    int RowOf(float z) const { return static_cast<int>(std::floor((z - _corner.Z) / SquareSize)); }
    static float Meet(const Face& face, Vector3 from, Vector3 way, float farthest);

    std::vector<Face> _faces;  // square by square: see FillSquares
    std::vector<Solid> _solids;
    // What touches too many squares is in none of them. Cast and Visit always look at it.
    std::vector<Face> _wideFaces;
    std::vector<Solid> _wideSolids;
    std::vector<Bounds> _boxes, _wideBoxes;  // of _faces and _wideFaces, in the same order
    std::vector<Square> _squares;
    Vector3 _corner;
    int _columns = 0, _rows = 0;
    bool _isUsable = true;
    mutable std::vector<std::uint32_t> _seen;  // for each thing's number, the last Visit that saw it
    mutable std::uint32_t _visit = 0;
};

// The fraction of the ray at which it meets the face; 2 for never.
inline float FixedMap::Meet(const Face& face, Vector3 from, Vector3 way, float farthest) {
    // A ray just beside a face still meets it. Otherwise rays would slip through the seams between faces.
    constexpr float Rim = 1e-4f;  // how far beside, as a share of the edge's length
    const float towards = Dot(way, face.Normal);
    if (towards >= 0) return 2;
    const float at = Dot(face.A - from, face.Normal) / towards;
    if (at < 0 || at > farthest) return 2;
    const Vector3 point = from + way * at;
    const auto isInside = [&](Vector3 a, Vector3 b) {
        const Vector3 edge = b - a;
        return Dot(Cross(edge, point - a), face.Normal) >= -Rim * Dot(edge, edge);
    };
    return isInside(face.A, face.B) && isInside(face.B, face.C) && isInside(face.C, face.A) ? at : 2;
}

template <class Found, class MeetSolid>
void FixedMap::Cast(Vector3 from, Vector3 way, LayerMask layers, float farthest, Found found,
                    MeetSolid meetSolid) const {
    Bounds ray;
    ray.Add(from);
    ray.Add(from + way * farthest);
    ray.Min -= Vector3::One * BesideFace;
    ray.Max += Vector3::One * BesideFace;
    const auto look = [&](std::span<const Face> faces, const Bounds* boxes, std::span<const Solid> solids) {
        const auto boxAt = [&](std::size_t index) -> const Bounds& { return boxes[index]; };
        EachTouching(ray, faces.size(), boxAt, [&](std::size_t index) {
            const Face& face = faces[index];
            if (!(face.Layer & layers)) return;
            const float at = Meet(face, from, way, farthest);
            if (at <= farthest) farthest = found(face, at);
        });
        for (const Solid& solid : solids)
            if (solid.Layer & layers) farthest = meetSolid(solid, farthest);
    };
    look(_wideFaces, _wideBoxes.data(), _wideSolids);

    // Follows the ray from square to square.
    static constexpr float Never = 1e30f;
    int column = ColumnOf(from.X), row = RowOf(from.Z);
    const int columnStep = way.X > 0 ? 1 : -1, rowStep = way.Z > 0 ? 1 : -1;
    // How far the ray goes from one line between squares to the next, in fractions of the ray.
    const float betweenX = way.X != 0 ? SquareSize / std::abs(way.X) : Never;
    const float betweenZ = way.Z != 0 ? SquareSize / std::abs(way.Z) : Never;
    // The fraction at which the ray leaves the column or row `index`, in which it starts.
    const auto toFirstLine = [](float start, float corner, int index, int step, float along) {
        if (along == 0) return Never;
        const int line = step > 0 ? index + 1 : index;  // column 5 lies between the lines 5 and 6
        return (corner + static_cast<float>(line) * SquareSize - start) / along;
    };
    // The fractions at which the ray comes to its next column and to its next row. The smaller one comes first.
    float nextX = toFirstLine(from.X, _corner.X, column, columnStep, way.X);
    float nextZ = toFirstLine(from.Z, _corner.Z, row, rowStep, way.Z);
    for (float enters = 0; enters <= farthest;) {
        const float leaves = std::min({nextX, nextZ, 1.0f});
        if (column >= 0 && column < _columns && row >= 0 && row < _rows) {
            const Square& square = _squares[static_cast<std::size_t>(row * _columns + column)];
            const float heightIn = from.Y + way.Y * enters, heightOut = from.Y + way.Y * leaves;
            if (std::min(heightIn, heightOut) <= square.High && std::max(heightIn, heightOut) >= square.Low)
                look({_faces.data() + square.FirstFace, square.FaceCount}, _boxes.data() + square.FirstFace,
                     {_solids.data() + square.FirstSolid, square.SolidCount});
        }
        if (leaves >= 1) return;
        enters = leaves;
        if (nextX < nextZ) {
            column += columnStep;
            nextX += betweenX;
        } else {
            row += rowStep;
            nextZ += betweenZ;
        }
    }
}

template <class VisitFace, class VisitSolid>
void FixedMap::Visit(const Bounds& box, LayerMask layers, VisitFace visitFace, VisitSolid visitSolid) const {
    ++_visit;
    // True for the first copy of a thing that this visit finds.
    const auto isNew = [&](std::uint32_t number) { return std::exchange(_seen[number], _visit) != _visit; };
    const auto look = [&](std::span<const Face> faces, const Bounds* boxes, std::span<const Solid> solids) {
        const auto boxAt = [&](std::size_t index) -> const Bounds& { return boxes[index]; };
        EachTouching(box, faces.size(), boxAt, [&](std::size_t index) {
            const Face& face = faces[index];
            if (face.Layer & layers && isNew(face.Number)) visitFace(face, boxes[index]);
        });
        for (const Solid& solid : solids)
            if (solid.Layer & layers && isNew(solid.Number) && solid.Box.Touches(box)) visitSolid(solid);
    };
    look(_wideFaces, _wideBoxes.data(), _wideSolids);
    const int lastColumn = std::min(ColumnOf(box.Max.X), _columns - 1), lastRow = std::min(RowOf(box.Max.Z), _rows - 1);
    for (int row = std::max(RowOf(box.Min.Z), 0); row <= lastRow; ++row)
        for (int column = std::max(ColumnOf(box.Min.X), 0); column <= lastColumn; ++column) {
            const Square& square = _squares[static_cast<std::size_t>(row * _columns + column)];
            if (square.Low > box.Max.Y || square.High < box.Min.Y) continue;
            look({_faces.data() + square.FirstFace, square.FaceCount}, _boxes.data() + square.FirstFace,
                 {_solids.data() + square.FirstSolid, square.SolidCount});
        }
}

}  // namespace engine
