#include "trackeditor/show/EditorBoard.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/graphics/Shapes.h"
#include "track/land/Ground.h"
#include "track/land/TerrainGenerator.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

namespace {

constexpr float Depth = -0.55f;  // metres below the road, so that its verges lie on it
constexpr float Thin = 0.05f;    // between what lies on top of each other

// The land of the theme as a board to play on: level, in its two brightest colours.
class BoardPainter {
public:
    BoardPainter(Mesh& mesh, const TrackBuilder& theme) : _mesh(mesh), _theme(theme) {
        const auto* land = theme.Owner().GetInChildren<TerrainGenerator>(true);
        const std::vector<std::string> names = land ? land->Colors : std::vector<std::string>{};
        const Color brightest = theme.PaletteColor(names.empty() ? "verge" : names.back());
        _dark = names.size() < 2 ? brightest * 0.9f : theme.PaletteColor(names[names.size() - 2]) * 0.97f;
        _light = Lerp(_dark, brightest, 0.4f);
    }

    // A field for each piece of road, in turns lighter and darker, and a narrow rim round them.
    void AddLand(const GridGraph& grid, float edge) {
        const float first = grid.Nodes.front().Position.X - grid.Step() * 1.5f, half = edge / 2;
        const auto line = [&](int i) { return std::clamp(first + grid.Step() * static_cast<float>(i), -half, half); };
        for (int x = 0; line(x) < half; ++x)
            for (int z = 0; line(z) < half; ++z)
                _mesh.Quad({line(x), Depth, line(z + 1)}, {line(x + 1), Depth, line(z + 1)},
                           {line(x + 1), Depth, line(z)}, {line(x), Depth, line(z)},
                           PackColor((x + z) % 2 ? _light : _dark));
    }

    // Where four places for a piece of road meet.
    void AddCross(Vector3 at, float reach) {
        constexpr float Half = 0.45f;
        const std::uint32_t color = PackColor(Lerp(_light, Color{}, 0.5f));
        at.Y = Depth + 2 * Thin;
        for (const Vector2 half : {Vector2{reach, Half}, Vector2{Half, reach}})
            _mesh.Quad(at + Vector3{-half.X, 0, half.Y}, at + Vector3{half.X, 0, half.Y},
                       at + Vector3{half.X, 0, -half.Y}, at + Vector3{-half.X, 0, -half.Y}, color);
    }

    // Flat, so that a road covers it.
    void AddTuft(Vector3 at, Random& random) {
        at.Y = Depth + Thin;
        const std::uint32_t color = PackColor(Lerp(_dark, _theme.PaletteColor("foliage"), 0.6f));
        const float size = random.Range(2.0f, 4.0f);
        for (const float lean : {-0.7f, 0.0f, 0.7f}) {
            const Vector3 tip = at + Vector3{lean * size, 0, size * (lean == 0 ? 1.5f : 1.0f)};
            const Vector3 foot{size * 0.22f, 0, 0};
            _mesh.Quad(at - foot, tip, tip, at + foot, color);
        }
    }

    void AddStone(Vector3 at, Random& random) {
        constexpr int Corners = 6;
        at.Y = Depth + Thin;
        const float size = random.Range(1.0f, 2.4f), turn = random.Range(0.0f, 1.0f);
        const std::uint32_t color = PackColor(Lerp(_dark, _theme.PaletteColor("rockLight"), 0.6f));
        const auto corner = [&](int i) {
            const float angle = 2 * Pi * (static_cast<float>(i) + turn) / Corners;
            return at + Vector3{std::sin(angle) * size * 1.3f, 0, std::cos(angle) * size};
        };
        for (int i = 0; i < Corners; i += 2) _mesh.Quad(at, corner(i), corner(i + 1), corner(i + 2), color);
    }

private:
    Mesh& _mesh;
    const TrackBuilder& _theme;
    Color _light, _dark;
};

}  // namespace

static RegisterComponent<EditorBoard> registered("EditorBoard");

void EditorBoard::Build(const GridGraph& grid, const TrackBuilder& theme) {
    if (_shown) _shown->Destroy();
    const float edge = -grid.Nodes.front().Position.X * 2 + grid.Step() * 1.4f, half = grid.Step() / 2;
    auto mesh = std::make_shared<Mesh>();
    BoardPainter painter(*mesh, theme);
    mesh->Begin("scenery");
    painter.AddLand(grid, edge);
    Random random(11);
    for (const GridNode& node : grid.Nodes) {
        painter.AddCross(node.Position + Vector3{half, 0, half}, 3.5f);
        const auto somewhere = [&] {
            return node.Position + Vector3{random.Range(-half, half), 0, random.Range(-half, half)};
        };
        for (int i = random.Range(0, 2); i > 0; --i) painter.AddTuft(somewhere(), random);
        for (int i = random.Range(0, 2); i > 0; --i) painter.AddStone(somewhere(), random);
    }
    // A thick edge makes it a thing that one can take in hand.
    mesh->Append(MakeBox({edge + 14, 16, edge + 14}, 4, theme.PaletteColor("wood")),
                 Matrix4::Transform({0, Depth - 8.2f, 0}, {}, {1, 1, 1}));
    mesh->MergeParts();
    _shown = &EditorShapes::Show(std::move(mesh), "Board", Owner());
    _shown->SetLayer(0);  // it belongs to the track's picture
}

}  // namespace vexa
