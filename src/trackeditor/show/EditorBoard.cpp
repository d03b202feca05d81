#include "trackeditor/show/EditorBoard.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/graphics/Shapes.h"
#include "track/land/Ground.h"
#include "track/land/LandPaint.h"
#include "track/land/TerrainGenerator.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

namespace {

constexpr float Depth = -0.55f;  // metres below the road, so that its verges lie on it
constexpr float Thin = 0.05f;    // between what lies on top of each other

// The land of the theme as a board to play on: level, but painted and lit like hills.
class BoardPainter {
public:
    BoardPainter(Mesh& mesh, const TrackBuilder& theme)
        : _mesh(mesh), _theme(theme), _land(*theme.Owner().GetInChildren<TerrainGenerator>(true), theme, -1e3f, 0) {}

    void AddLand(const GridGraph& grid, float edge) {
        const float step = grid.Step() / 3, half = edge / 2;
        const auto corner = [&](float x, float z) {
            return AddCorner({std::min(x, half), Depth, std::min(z, half)}, 1);
        };
        for (float x = -half; x < half; x += step)
            for (float z = -half; z < half; z += step) {
                const auto a = corner(x, z + step), b = corner(x + step, z + step), c = corner(x + step, z),
                           d = corner(x, z);
                _mesh.Triangle(a, b, c);
                _mesh.Triangle(a, c, d);
            }
    }

    // A soft shade where a piece of road has its middle.
    void AddPlace(Vector3 at) {
        constexpr int Corners = 10;
        constexpr float Size = 4.5f, Darkest = 0.8f;
        at.Y = Depth + Thin;
        const auto middle = AddCorner(at, Darkest);
        const auto corner = [&](int i) {
            const float angle = 2 * Pi * static_cast<float>(i) / Corners;
            return AddCorner(at + Vector3{std::sin(angle), 0, std::cos(angle)} * Size, 1);
        };
        for (int i = 0; i < Corners; ++i) {
            const auto first = corner(i), second = corner(i + 1);
            _mesh.Triangle(middle, first, second);
        }
    }

    // Flat, so that a road covers it.
    void AddTuft(Vector3 at, Random& random) {
        at.Y = Depth + Thin;
        const std::uint32_t color = PackColor(Lerp(ColorAt(at), _theme.PaletteColor("foliage"), 0.6f));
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
        const std::uint32_t color = PackColor(Lerp(ColorAt(at), _theme.PaletteColor("rockLight"), 0.6f));
        const auto corner = [&](int i) {
            const float angle = 2 * Pi * (static_cast<float>(i) + turn) / Corners;
            return at + Vector3{std::sin(angle) * size * 1.3f, 0, std::cos(angle) * size};
        };
        for (int i = 0; i < Corners; i += 2) _mesh.Quad(at, corner(i), corner(i + 1), corner(i + 2), color);
    }

private:
    std::uint32_t AddCorner(Vector3 at, float shade) {
        constexpr float HillSize = 55, Steepness = 0.2f, Near = 9;  // metres
        const auto hill = [&](float x, float z) {
            return Noise((at.X + x) / HillSize, (at.Z + z) / HillSize) * Steepness;
        };
        const Vector3 normal = Normalized(Vector3{hill(-Near, 0) - hill(Near, 0), 1, hill(0, -Near) - hill(0, Near)});
        return _mesh.Add({at, normal, PackColor(ColorAt(at) * shade), {}});
    }

    Color ColorAt(Vector3 at) const {
        constexpr float FarFromRoad = 1000;
        const std::uint32_t packed = _land.At(at, at, Vector3::Up, FarFromRoad);
        const auto part = [packed](int shift) { return static_cast<float>(packed >> shift & 0xff) / 255; };
        return {part(0), part(8), part(16)};
    }

    Mesh& _mesh;
    const TrackBuilder& _theme;
    LandPaint _land;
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
        painter.AddPlace(node.Position);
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
