#include "vehicle/drive/GroundPiece.h"

#include <cmath>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"

namespace vexa {

static RegisterComponent<GroundPiece> registered("GroundPiece");

// The mesh is a grid of faces. Its rows follow each other along the piece, and its columns lie side by side. Two
// numbers name a point on the piece: `across` goes from -1 at the left edge to 1 at the right edge, and `along` goes
// from 0 at the beginning of the piece to 1 at its end.

static constexpr float Skirt = 0.6f;                      // metres that the sides reach below the ground
static constexpr float KerbWidth = 0.8f, KerbLength = 3;  // metres: the size of one stripe of the kerb
// The sides of a face are about this many metres long at most. Light and haze are worked out only at the corners of a
// face, so the corners mustn't lie far apart.
static constexpr float LongestSide = 30;

Vector3 GroundPiece::TopAt(float across, float along) const {
    const float x = across * Size.X / 2, z = along * Size.Z;
    const float fromEnd = std::min(along, 1 - along);  // 0 at both ends, 0.5 in the middle
    switch (Kind) {
        case Form::Slab:
            return {x, 0, z};
        case Form::Ramp:
            // Eases in, so that the nose doesn't hit the foot of the ramp.
            return {x, Size.Y * std::pow(along, 1.6f), z};
        case Form::Table:
            // Rises in the first third, and falls in the last one.
            return {x, SmoothStep(0, Size.Y, fromEnd * 3), z};
        case Form::Waves:
            return {x, Size.Y * 0.5f * (1 - std::cos(z / WaveLength * 2 * Pi)), z};
        case Form::Bend:
            break;
    }
    const float side = Angle < 0 ? -1.0f : 1.0f;
    const float turned = std::abs(Angle) * along * DegreesToRadians;
    const float out = (1 - side * across) / 2;                // 0 at the inner edge, 1 at the outer one
    const float fromCenter = Radius + (out - 0.5f) * Size.X;  // metres from the bend's centre to the point
    const float height = Size.Y * SmoothStep(0, 1, fromEnd * 4) * std::pow(out, 1.5f);
    return {side * (Radius - fromCenter * std::cos(turned)), height, fromCenter * std::sin(turned)};
}

float GroundPiece::RowLength() const {
    switch (Kind) {
        case Form::Slab:
            return HasKerb() ? KerbLength : LongestSide;  // a row for each stripe of the kerb
        case Form::Waves:
            return 0.5f;
        default:
            return 2.5f;  // short, as the ground curves
    }
}

std::vector<float> GroundPiece::ColumnEdges() const {
    std::vector<float> edges;
    // The kerb's width in `across`. The whole piece is 2 wide there, from -1 to 1.
    const float kerb = HasKerb() ? 2 * KerbWidth / Size.X : 0;
    const int columns = Kind == Form::Bend ? 6 : std::max(1, static_cast<int>(Size.X / LongestSide));
    // The columns between the kerbs are equally wide.
    for (int i = 0; i <= columns; ++i)
        edges.push_back((1 - kerb) * (2 * static_cast<float>(i) / static_cast<float>(columns) - 1));
    if (kerb > 0) {
        edges.insert(edges.begin(), -1);
        edges.push_back(1);
    }
    return edges;
}

Mesh GroundPiece::MakeMesh() const {
    const float length = Kind == Form::Bend ? Radius * std::abs(Angle) * DegreesToRadians : Size.Z;
    const int rows = std::max(1, static_cast<int>(std::round(length / RowLength())));
    const std::vector<float> edges = ColumnEdges();
    const std::size_t columns = edges.size() - 1;
    const std::uint32_t color = PackColor(Color), kerbColor = PackColor(KerbColor);
    const std::uint32_t white = PackColor({0.95f, 0.93f, 0.88f});
    const auto top = [&](float across, int row) {
        return TopAt(across, static_cast<float>(row) / static_cast<float>(rows));
    };
    Mesh mesh;
    mesh.Begin(Material);
    // A wall from an edge of the top down to the skirt.
    const auto wall = [&](Vector3 from, Vector3 to) {
        mesh.Quad({from.X, -Skirt, from.Z}, from, to, {to.X, -Skirt, to.Z}, color);
    };
    for (int row = 0; row < rows; ++row) {
        const std::uint32_t stripe = row % 2 ? white : kerbColor;
        for (std::size_t i = 0; i < columns; ++i) {
            const float left = edges[i], right = edges[i + 1];
            const bool isKerb = HasKerb() && (i == 0 || i + 1 == columns);
            mesh.Quad(top(left, row), top(left, row + 1), top(right, row + 1), top(right, row),
                      isKerb ? stripe : color);
        }
        wall(top(-1, row + 1), top(-1, row));  // on the left
        wall(top(1, row), top(1, row + 1));    // on the right
    }
    // At the beginning of the piece, and at its end.
    for (std::size_t i = 0; i < columns; ++i) {
        wall(top(edges[i], 0), top(edges[i + 1], 0));
        wall(top(edges[i + 1], rows), top(edges[i], rows));
    }
    return mesh;
}

void GroundPiece::OnCreated() {
    const auto mesh = std::make_shared<const Mesh>(MakeMesh());
    MeshRenderer& renderer = Owner().Add<MeshRenderer>();
    renderer.SetMesh(mesh);
    renderer.SetMaterial(engine::Material::Named(Material));
    if (Kind == Form::Slab) {
        // Things rest more quietly on a box than on triangles.
        BoxCollider& box = Owner().Add<BoxCollider>();
        box.SetSurface(&engine::Surface::Named(Surface));
        box.Size = {Size.X, 1, Size.Z};
        box.Center = {0, -0.5f, Size.Z / 2};
        box.Rebuild();
        return;
    }
    MeshCollider& collider = Owner().Add<MeshCollider>();
    collider.SetSurface(&engine::Surface::Named(Surface));
    collider.SetMesh(mesh);
}

}  // namespace vexa
