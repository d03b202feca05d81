/*
 * Builds a piece of ground whose shape comes from one formula, TopAt. MakeMesh samples it in a
 * grid and closes the sides with walls. OnCreated gives the same mesh to the renderer and the
 * collider, so cars drive on what is seen. The fields must be set before that, as later changes
 * don't reach the mesh.
 */
#include "vehicle/GroundPiece.h"

#include <cmath>

#include "engine/MeshRenderer.h"
#include "engine/Physics.h"

namespace vexa {

static RegisterComponent<GroundPiece> registered("GroundPiece");

static constexpr float Skirt = 0.6f;  // how far the sides reach below the ground

// `across` runs from -1 on the left to 1 on the right, `along` from 0 to 1.
Vector3 GroundPiece::TopAt(float across, float along) const {
    const float x = across * Size.X / 2, z = along * Size.Z;
    switch (Kind) {
        case Form::Slab:
            return {x, 0, z};
        case Form::Ramp:
            // Eases in, so that the nose doesn't hit the foot of the ramp.
            return {x, Size.Y * std::pow(along, 1.6f), z};
        case Form::Table:
            // Climbs in the first third, stays level, and descends in the last. At a sixth of the
            // way it has half its height.
            return {x, SmoothStep(0, Size.Y, std::min(along, 1 - along) * 3), z};
        case Form::Waves:
            // Starts at 0, peaks at Size.Y after half a WaveLength, and is back at 0 after a whole
            // one.
            return {x, Size.Y * 0.5f * (1 - std::cos(z / WaveLength * 2 * Pi)), z};
        case Form::Bend:
            break;
    }
    const float side = Angle < 0 ? -1.0f : 1.0f;
    const float turned = std::abs(Angle) * along * DegreesToRadians;
    const float out = (1 - side * across) / 2;  // 0 inside, 1 outside
    // Distance from the bend's centre: with Radius 20 and Size.X 8, from 16 inside to 24 outside.
    const float reach = Radius + (out - 0.5f) * Size.X;
    // The bank grows over the first quarter and fades over the last, so both ends are level and
    // meet flat ground.
    const float rise = Size.Y * SmoothStep(0, 1, std::min(along, 1 - along) * 4) * std::pow(out, 1.5f);
    return {side * (Radius - reach * std::cos(turned)), rise, reach * std::sin(turned)};
}

Mesh GroundPiece::MakeMesh() const {
    const float length = Kind == Form::Bend ? Radius * std::abs(Angle) * DegreesToRadians : Size.Z;
    // A slab is flat and needs one row. Other forms need at least two, as a Table or Bend sampled
    // at its ends alone would be flat. Waves get finer rows to keep their curves.
    const int rows =
        Kind == Form::Slab ? 1 : std::max(2, static_cast<int>(length / (Kind == Form::Waves ? 0.5f : 2.5f)));
    const int columns = Kind == Form::Bend ? 6 : 1;
    const std::uint32_t color = PackColor(Color);
    Mesh mesh;
    mesh.Begin(Material);
    const auto top = [&](int column, int row) {
        return TopAt(2 * static_cast<float>(column) / static_cast<float>(columns) - 1,
                     static_cast<float>(row) / static_cast<float>(rows));
    };
    // The order of the two points decides which way a wall faces, so opposite sides are walked in
    // opposite directions.
    const auto wall = [&](Vector3 from, Vector3 to) {
        const float foot = -Skirt;
        mesh.Quad({from.X, foot, from.Z}, from, to, {to.X, foot, to.Z}, color);
    };
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column)
            mesh.Quad(top(column, row), top(column, row + 1), top(column + 1, row + 1), top(column + 1, row), color);
        wall(top(0, row + 1), top(0, row));
        wall(top(columns, row), top(columns, row + 1));
    }
    for (int column = 0; column < columns; ++column) {
        wall(top(column, 0), top(column + 1, 0));
        wall(top(column + 1, rows), top(column, rows));
    }
    return mesh;
}

void GroundPiece::OnCreated() {
    const auto mesh = std::make_shared<const Mesh>(MakeMesh());
    MeshRenderer& renderer = Owner().Add<MeshRenderer>();
    renderer.SetMesh(mesh);
    renderer.SetMaterial(engine::Material::Create(Material));
    MeshCollider& collider = Owner().Add<MeshCollider>();
    collider.SetSurface(&engine::Surface::Named(Surface));
    collider.SetMesh(mesh);
}

}  // namespace vexa
