#include "trackeditor/show/EditorBoard.h"

#include <algorithm>

#include "engine/graphics/Shapes.h"
#include "track/land/Ground.h"
#include "track/land/LandPaint.h"
#include "track/land/TerrainGenerator.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

namespace {

constexpr float Depth = -0.55f;   // metres: the board's height. Roads lie at 0, and their verges on the board
constexpr float NoWater = -1000;  // metres: the height of a water that is nowhere seen
constexpr float TrackTop = 0;     // metres: where the board's roads lie; bridges don't count

// The land of the theme as a board to play on: level, but painted and lit like hills.
class BoardPainter {
public:
    BoardPainter(Mesh& mesh, const TrackBuilder& theme)
        : _mesh(mesh), _land(*theme.Owner().GetInChildren<TerrainGenerator>(InactiveToo), theme, NoWater, TrackTop) {}

    // `breadth` is that of the whole board, in metres.
    void AddLand(const GridGraph& grid, float breadth) {
        const float step = grid.Step() / 3, half = breadth / 2;
        const auto corner = [&](float x, float z) { return AddCorner({std::min(x, half), Depth, std::min(z, half)}); };
        for (float x = -half; x < half; x += step)
            for (float z = -half; z < half; z += step) {
                const auto a = corner(x, z + step), b = corner(x + step, z + step), c = corner(x + step, z),
                           d = corner(x, z);
                _mesh.Triangle(a, b, c);
                _mesh.Triangle(a, c, d);
            }
    }

private:
    std::uint32_t AddCorner(Vector3 at) {
        constexpr float HillSize = 55, Steepness = 0.2f, Near = 9, FarFromRoad = 1000;  // metres, but for the steepness
        // The land is lit as if there were hills: the normal leans as they would fall at this place.
        const auto hill = [&](float x, float z) {
            return Noise((at.X + x) / HillSize, (at.Z + z) / HillSize) * Steepness;
        };
        const Vector3 normal = Normalized(Vector3{hill(-Near, 0) - hill(Near, 0), 1, hill(0, -Near) - hill(0, Near)});
        return _mesh.Add({at, normal, _land.At(at, at, Vector3::Up, FarFromRoad), {}});
    }

    Mesh& _mesh;
    LandPaint _land;
};

}  // namespace

static RegisterComponent<EditorBoard> registered("EditorBoard");

void EditorBoard::Build(const GridGraph& grid, const TrackBuilder& theme) {
    if (_shown) _shown->Destroy();
    // The first node is the one in the lower left corner, and the middle of the grid is at 0. Beyond the outer nodes
    // lie half a cell and a narrow margin.
    const float breadth = -grid.Nodes.front().Position.X * 2 + grid.Step() * 1.4f;
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin("scenery");
    BoardPainter(*mesh, theme).AddLand(grid, breadth);
    // A thick edge makes the board look like a thing that one can take in hand. Its top lies 0.2 metres below the land.
    mesh->Append(MakeBox({breadth + 14, 16, breadth + 14}, 4, theme.PaletteColor("wood")),
                 Matrix4::Transform({0, Depth - 8.2f, 0}, {}, {1, 1, 1}));
    mesh->MergeParts();
    _shown = &EditorShapes::Show(std::move(mesh), "Board", Owner());
    _shown->SetLayer(0);  // it belongs to the track's picture
}

}  // namespace vexa
