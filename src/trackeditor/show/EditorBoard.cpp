#include "trackeditor/show/EditorBoard.h"

#include <algorithm>

#include "engine/graphics/Shapes.h"
#include "track/land/Ground.h"
#include "track/land/LandPaint.h"
#include "track/land/TerrainGenerator.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

namespace {

// Heights in metres. The land of the board lies a little lower than the roads, so that it doesn't cover their verges.
constexpr float LandHeight = -0.55f, RoadHeight = 0;
constexpr float NoWater = -1000;  // so deep that no water is seen

// Makes the land of the theme. It is level, because tracks are built on it, but lit as if it had hills.
class BoardPainter {
public:
    BoardPainter(Mesh& mesh, const TrackBuilder& theme)
        : _mesh(mesh), _land(*theme.Owner().GetInChildren<TerrainGenerator>(InactiveToo), theme, NoWater, RoadHeight) {}

    // `breadth` is that of the land, in metres.
    void AddLand(const GridGraph& grid, float breadth) {
        const float step = grid.Step() / 3, half = breadth / 2;  // the land is made of squares, three along each cell
        const auto corner = [&](float x, float z) {
            return AddCorner({std::min(x, half), LandHeight, std::min(z, half)});  // the last squares may be narrower
        };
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
        constexpr float HillSize = 55, Near = 9, FarFromRoad = 1000;  // metres
        constexpr float Steepness = 0.2f;
        // The height that imagined hills have beside this corner, `x` and `z` metres away. The corner gets the normal
        // of their slope, so that the level land is lit as if it had hills.
        const auto hill = [&](float x, float z) {
            return Noise((at.X + x) / HillSize, (at.Z + z) / HillSize) * Steepness;
        };
        const Vector3 normal = Normalized(Vector3{hill(-Near, 0) - hill(Near, 0), 1, hill(0, -Near) - hill(0, Near)});
        const Vector3 middleOfTriangle = at;  // only its height counts, and the land is level
        const std::uint32_t color = _land.At(at, middleOfTriangle, Vector3::Up, FarFromRoad);
        return _mesh.Add({at, normal, color, {}});
    }

    Mesh& _mesh;
    LandPaint _land;
};

}  // namespace

static RegisterComponent<EditorBoard> registered("EditorBoard");

void EditorBoard::Build(const GridGraph& grid, const TrackBuilder& theme) {
    if (_shown) _shown->Destroy();
    // The middle of the grid is at 0, and its first node in the lower left corner. Beyond the outer nodes lie half a
    // cell and a narrow margin.
    constexpr float Margin = 0.2f;  // share of a cell
    const float breadth = -grid.Nodes.front().Position.X * 2 + grid.Step() * (1 + 2 * Margin);
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin(/*material=*/"scenery");
    BoardPainter(*mesh, theme).AddLand(grid, breadth);
    // The land lies on a thick piece of wood, which is broader. So the board looks like a thing that one can take in
    // hand.
    constexpr float Edge = 7, Thickness = 16, Bevel = 4, BelowLand = 0.2f;  // metres
    const Vector3 size{breadth + 2 * Edge, Thickness, breadth + 2 * Edge};
    const Vector3 middle{0, LandHeight - (BelowLand + Thickness / 2), 0};
    mesh->Append(MakeBox(size, Bevel, theme.PaletteColor("wood")), Matrix4::Transform(middle, {}, {1, 1, 1}));
    mesh->MergeParts();
    _shown = &EditorShapes::Show(std::move(mesh), "Board", Owner());
    _shown->SetLayer(0);  // unlike the editor's signs, it is seen when the track is photographed
}

}  // namespace vexa
