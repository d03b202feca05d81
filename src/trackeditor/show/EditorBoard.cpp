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

// The land of the theme, seen from above: level, in its own patches.
class BoardPainter {
public:
    BoardPainter(Mesh& mesh, const TrackBuilder& theme) : _mesh(mesh), _theme(theme) {
        const auto* land = theme.Owner().GetInChildren<TerrainGenerator>(true);
        if (land)
            for (const std::string& name : land->Colors) _colors.push_back(theme.PaletteColor(name));
        if (_colors.empty()) _colors.push_back(theme.PaletteColor("verge"));
    }

    void AddLand(float edge) {
        constexpr int Cells = 56;
        _mesh.Begin("track-ground");
        Mesh land = MakePlane(edge, edge, Cells);
        // Uneven faces of one colour each, as the land of a race has them. The rim stays straight.
        Random random(5);
        const float stray = edge / Cells * 0.4f;
        for (Vertex& vertex : land.Vertices) {
            const Vector3 at = vertex.Position;
            if (std::max(std::abs(at.X), std::abs(at.Z)) > edge / 2 - stray) continue;
            vertex.Position += {random.Range(-stray, stray), 0, random.Range(-stray, stray)};
        }
        for (std::size_t i = 0; i < land.Indices.size(); i += 3) {
            const auto corner = [&](std::size_t k) {
                return land.Vertices[land.Indices[i + k]].Position + Vector3::Up * Depth;
            };
            const Vector3 a = corner(0), b = corner(1), c = corner(2);
            const std::uint32_t color = PackColor(ColorAt((a + b + c) / 3) * 0.93f);
            const std::uint32_t first = _mesh.Add({a, Vector3::Up, color, {}});
            _mesh.Add({b, Vector3::Up, color, {}});
            _mesh.Add({c, Vector3::Up, color, {}});
            _mesh.Triangle(first, first + 1, first + 2);
        }
    }

    // Where four places for a piece of road meet.
    void AddCross(Vector3 at, float reach) {
        constexpr float Half = 0.45f;
        const std::uint32_t color = PackColor(Lerp(ColorAt(at), Color{}, 0.5f));
        at.Y = Depth + 2 * Thin;
        for (const Vector2 half : {Vector2{reach, Half}, Vector2{Half, reach}})
            _mesh.Quad(at + Vector3{-half.X, 0, half.Y}, at + Vector3{half.X, 0, half.Y},
                       at + Vector3{half.X, 0, -half.Y}, at + Vector3{-half.X, 0, -half.Y}, color);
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
    Color ColorAt(Vector3 at) const {
        constexpr float PatchSize = 90;  // metres
        const float place = Clamp01(Noise(at.X / PatchSize, at.Z / PatchSize) * 0.7f + 0.5f) *
                            (static_cast<float>(_colors.size()) - 1.001f);
        const auto index = static_cast<std::size_t>(std::max(place, 0.0f));
        return Lerp(_colors[index], _colors[std::min(index + 1, _colors.size() - 1)],
                    place - static_cast<float>(index));
    }

    Mesh& _mesh;
    const TrackBuilder& _theme;
    std::vector<Color> _colors;
};

}  // namespace

static RegisterComponent<EditorBoard> registered("EditorBoard");

void EditorBoard::Build(const GridGraph& grid, const TrackBuilder& theme) {
    if (_shown) _shown->Destroy();
    const float edge = -grid.Nodes.front().Position.X * 2 + grid.Step() * 1.4f, half = grid.Step() / 2;
    auto mesh = std::make_shared<Mesh>();
    BoardPainter painter(*mesh, theme);
    painter.AddLand(edge);
    mesh->Begin("scenery");
    Random random(11);
    for (const GridNode& node : grid.Nodes) {
        painter.AddCross(node.Position + Vector3{half, 0, half}, 3.5f);
        const auto somewhere = [&] {
            return node.Position + Vector3{random.Range(-half, half), 0, random.Range(-half, half)};
        };
        for (int i = random.Range(1, 4); i > 0; --i) painter.AddTuft(somewhere(), random);
        for (int i = random.Range(0, 3); i > 0; --i) painter.AddStone(somewhere(), random);
    }
    // A thick edge makes it a thing that one can take in hand.
    mesh->Append(MakeBox({edge + 14, 16, edge + 14}, 4, theme.PaletteColor("wood")),
                 Matrix4::Transform({0, Depth - 8.2f, 0}, {}, {1, 1, 1}));
    mesh->MergeParts();
    _shown = &EditorShapes::Show(std::move(mesh), "Board", Owner());
    _shown->SetLayer(0);  // it belongs to the track's picture
}

}  // namespace vexa
