#include "engine/physics/FixedMap.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

namespace engine {

// The map has squares, each with a list of the things that touch it: faces of meshes, and solids, which are colliders
// of any other shape. Wide things, such as a plain below everything, touch too many squares and are listed apart.
static constexpr float MostSquares = 1 << 20;
static constexpr float WidestThing = 400;  // squares

FixedMap::FixedMap(const std::vector<Collider*>& fixed) {
    std::vector<Face> faces;
    std::vector<Solid> solids;
    std::size_t corners = 0;
    for (const Collider* collider : fixed) corners += PhysicsWorld::TrianglesOf(*collider).second.size();
    faces.reserve(corners / 3);
    for (Collider* collider : fixed) {
        const btCollisionShape* shape = PhysicsWorld::ShapeOf(*collider);
        if (!shape) continue;
        if (!shape->isConvex())
            AddMesh(*collider, faces);
        else
            solids.push_back({PhysicsWorld::BoxOf(*collider), 1u << collider->Owner().Layer(), /*Number=*/0, collider});
    }

    std::uint32_t number = 0;
    Bounds area;  // of all that isn't wide
    const auto isWide = [](const auto& thing) {
        const Bounds box = BoxOf(thing);
        return (box.Size().X / SquareSize + 1) * (box.Size().Z / SquareSize + 1) > WidestThing;
    };
    // Gives each thing a number, and moves things that would fill too many squares to `wide`. The remaining things are
    // later copied into every square that they touch. By the number, FixedMap::Visit knows which copies belong to the
    // same thing.
    const auto sortOut = [&](auto& things, auto& wide) {
        for (auto& thing : things) {
            thing.Number = number++;
            if (isWide(thing))
                wide.push_back(thing);
            else
                area.Add(BoxOf(thing));
        }
        std::erase_if(things, isWide);
    };
    const auto keepBoxes = [](const std::vector<Face>& listed, std::vector<Bounds>& boxes) {
        boxes.reserve(listed.size());
        for (const Face& face : listed) boxes.push_back(BoxOf(face));
    };
    sortOut(faces, _wideFaces);
    keepBoxes(_wideFaces, _wideBoxes);
    sortOut(solids, _wideSolids);
    _seen.resize(number);        // one entry for each thing
    if (area.IsEmpty()) return;  // all things are wide: the map needs no squares, and stays usable

    const float squares = area.Size().X / SquareSize * (area.Size().Z / SquareSize);
    _isUsable = squares < MostSquares;
    if (!_isUsable) return;  // then PhysicsWorld does without this map
    _corner = area.Min;
    _columns = static_cast<int>(area.Size().X / SquareSize) + 1;
    _rows = static_cast<int>(area.Size().Z / SquareSize) + 1;
    _squares.resize(static_cast<std::size_t>(_columns * _rows));
    FillSquares(faces, _faces, &Square::FirstFace, &Square::FaceCount);
    keepBoxes(_faces, _boxes);
    FillSquares(solids, _solids, &Square::FirstSolid, &Square::SolidCount);
}

void FixedMap::AddMesh(Collider& collider, std::vector<Face>& faces) const {
    const btTransform place = PhysicsWorld::PlaceOf(collider);
    const auto& [points, corners] = PhysicsWorld::TrianglesOf(collider);
    std::vector<Vector3> placed;
    placed.reserve(points.size());
    for (const Vector3& point : points) placed.push_back(FromBullet(place * ToBullet(point)));
    const LayerMask layer = 1u << collider.Owner().Layer();
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return placed[static_cast<std::size_t>(corners[i + k])]; };
        const Vector3 a = corner(0), b = corner(1), c = corner(2);
        faces.push_back({a, b, c, Normalized(Cross(b - a, c - a)), layer, /*Number=*/0, &collider});
    }
}

template <class Visit>
void FixedMap::EachSquare(const Bounds& box, Visit visit) {
    const int lastRow = std::min(RowOf(box.Max.Z), _rows - 1), lastColumn = std::min(ColumnOf(box.Max.X), _columns - 1);
    for (int row = RowOf(box.Min.Z); row <= lastRow; ++row)
        for (int column = ColumnOf(box.Min.X); column <= lastColumn; ++column)
            visit(_squares[static_cast<std::size_t>(row * _columns + column)]);
}

template <class Thing>
void FixedMap::FillSquares(const std::vector<Thing>& things, std::vector<Thing>& placed, std::uint32_t Square::* first,
                           std::uint32_t Square::* count) {
    // Counts the things that touch each square.
    for (const Thing& thing : things) {
        const Bounds box = BoxOf(thing);
        EachSquare(box, [&](Square& square) {
            ++(square.*count);
            square.Low = std::min(square.Low, box.Min.Y);
            square.High = std::max(square.High, box.Max.Y);
        });
    }
    // Gives each square as many places in `placed` as it needs, one square after the other.
    std::uint32_t next = 0;
    for (Square& square : _squares) {
        square.*first = next;
        next += square.*count;
        square.*count = 0;  // from here on, it counts the places that are filled
    }
    placed.resize(next);
    // Copies each thing into a place of every square that it touches.
    for (const Thing& thing : things)
        EachSquare(BoxOf(thing), [&](Square& square) {
            placed[square.*first + square.*count] = thing;
            ++(square.*count);
        });
}

}  // namespace engine
