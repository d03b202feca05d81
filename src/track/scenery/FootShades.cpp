#include "track/scenery/FootShades.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/land/Grid.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

namespace {

constexpr float ShadeSquare = 96;  // metres, of the land whose spots are one mesh
constexpr float SeenTo = 95;       // metres from the camera
constexpr float FromRoad = 50;     // metres beyond which no driver looks at the feet of things
constexpr float Around = 0.5f;     // metres from a leg to the rim of its spot

}  // namespace

// Each corner of the spot is put on the ground by itself: beside roads the ground slopes.
void FootShades::AddSpot(Mesh& mesh, Vector3 middle, float radius) const {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vector2 corner : {Vector2{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}) {
        const float x = middle.X + corner.X * radius, z = middle.Z + corner.Y * radius;
        mesh.Add({{x, _ground.BuiltHeight(x, z), z}, Vector3::Up, 0xffffffff, corner});
    }
    mesh.Triangle(first, first + 1, first + 2);
    mesh.Triangle(first, first + 2, first + 3);
}

void FootShades::Add(const SceneryModel& model, const Matrix4& place) {
    const Vector3 at = place.Position();
    if (model.Legs.empty() || _ground.Road().DistanceAt(at.X, at.Z) > FromRoad) return;
    std::shared_ptr<Mesh>& mesh = _squares[{CellAt(at.X, ShadeSquare), CellAt(at.Z, ShadeSquare)}];
    if (!mesh) mesh = std::make_shared<Mesh>();
    mesh->Begin("foot-shade");
    const float scale = Length(place.Direction(Vector3::Up));
    for (const SceneryModel::Leg& leg : model.Legs)
        AddSpot(*mesh, place.Point(leg.Middle), (leg.Radius + Around) * scale);
}

void FootShades::Show(Object& parent) {
    for (const auto& [square, mesh] : _squares) {
        auto& renderer = Object::Create("Foot shades", &parent).Add<MeshRenderer>();
        renderer.SetMesh(mesh);
        renderer.AddLevel(SeenTo, nullptr);
    }
    _squares.clear();
}

}  // namespace vexa
