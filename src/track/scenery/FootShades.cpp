#include "track/scenery/FootShades.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/land/Grid.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

// A spot is the soft dark disc on the ground around a leg, a post or a trunk. Its mesh is a small square, in which the
// material draws the disc. The land is divided into tiles: all spots of a tile are one mesh, which is drawn only while
// the camera is near.

static constexpr float TileSize = 96;    // metres
static constexpr float SeenWithin = 95;  // metres from the camera to a tile

void FootShades::Add(const SceneryModel& model, const Matrix4& place) {
    if (model.Legs.empty()) return;
    const Vector3 at = place.Position();
    constexpr float Near = 50;  // metres: no driver looks at the feet of things that stand farther from the road
    const bool isNearRoad = _ground.Road().DistanceAt(at.X, at.Z) <= Near;
    if (!isNearRoad) return;
    std::shared_ptr<Mesh>& mesh = _tiles[{CellAt(at.X, TileSize), CellAt(at.Z, TileSize)}];
    if (!mesh) {
        mesh = std::make_shared<Mesh>();
        mesh->Begin("foot-shade");  // the material of the spots
    }
    constexpr float Around = 0.5f;  // metres from a leg to the edge of its spot
    const float scale = Length(place.Direction(Vector3::Up));
    for (const SceneryModel::Leg& leg : model.Legs)
        AddSpot(*mesh, place.Point(leg.Middle), (leg.Radius + Around) * scale);
}

void FootShades::AddSpot(Mesh& mesh, Vector3 middle, float radius) const {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vector2 corner : {Vector2{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}) {
        const float x = middle.X + corner.X * radius, z = middle.Z + corner.Y * radius;
        const float height = _ground.BuiltHeight(x, z);  // of this corner: beside roads the ground slopes
        mesh.Add({{x, height, z}, Vector3::Up, 0xffffffff, corner});
    }
    mesh.Triangle(first, first + 1, first + 2);
    mesh.Triangle(first, first + 2, first + 3);
}

void FootShades::Show(Object& parent) {
    for (const auto& [tile, mesh] : _tiles) {
        auto& renderer = Object::Create("Foot shades", &parent).Add<MeshRenderer>();
        renderer.SetMesh(mesh);
        renderer.AddLevel(SeenWithin, nullptr);  // farther away, nothing is drawn
    }
    _tiles.clear();
}

}  // namespace vexa
