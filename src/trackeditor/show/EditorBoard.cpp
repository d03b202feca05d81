#include "trackeditor/show/EditorBoard.h"

#include "engine/graphics/Shapes.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<EditorBoard> registered("EditorBoard");

static constexpr float Depth = -0.55f;  // metres below the road, so that its verges lie on it

static void AddDot(Mesh& mesh, Vector3 at, float radius, std::uint32_t color) {
    constexpr int Corners = 8;
    const auto middle = mesh.Add({at, Vector3::Up, color, {}});
    for (int i = 0; i <= Corners; ++i) {
        const float angle = 2 * Pi * static_cast<float>(i) / Corners;
        const Vector3 offset{std::sin(angle) * radius, 0, std::cos(angle) * radius};
        const auto corner = mesh.Add({at + offset, Vector3::Up, color, {}});
        if (i > 0) mesh.Triangle(middle, corner - 1, corner);
    }
}

void EditorBoard::Build(const GridGraph& grid, const TrackBuilder& theme) {
    if (_shown) _shown->Destroy();
    const float edge = -grid.Nodes.front().Position.X * 2 + grid.Step() * 1.4f;
    const Color ground = theme.PaletteColor("verge") * 0.84f;
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin("track-ground");
    const auto lie = [](float height) { return Matrix4::Transform({0, height, 0}, {}, {1, 1, 1}); };
    mesh->Append(MakePlane(edge, edge, 24, ground), lie(Depth));
    mesh->Begin("scenery");
    // Squares as on a chessboard: each takes one piece of road.
    const float half = grid.Step() / 2;
    for (const GridNode& node : grid.Nodes) {
        const Vector3 at = node.Position + Vector3::Up * (Depth + 0.1f);
        if ((node.Column + node.Row) % 2)
            mesh->Quad(at + Vector3{-half, 0, half}, at + Vector3{half, 0, half}, at + Vector3{half, 0, -half},
                       at + Vector3{-half, 0, -half}, PackColor(ground * 0.93f));
        AddDot(*mesh, at + Vector3::Up * 0.05f, 1.6f, PackColor(ground * 0.8f));
    }
    // A thick edge makes it a thing that one can take in hand.
    mesh->Append(MakeBox({edge + 14, 16, edge + 14}, 4, theme.PaletteColor("wood")), lie(Depth - 8.2f));
    mesh->MergeParts();
    _shown = &EditorShapes::Show(std::move(mesh), "Board", Owner());
    _shown->SetLayer(0);  // it belongs to the track's picture
}

}  // namespace vexa
