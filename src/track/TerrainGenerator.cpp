/*
 * Builds the land around a track as meshes, with a collider near the road and a lake if the data
 * set a water level. Execute shapes the Ground first, since the area and the heights are read from
 * it, then lets Land split square cells until each is fine enough for its distance to the road.
 * Outlines are read only after all cells exist, because a finer neighbour adds corners to a coarse
 * cell's edge. Each outline becomes a fan of triangles around the cell's middle, coloured by slope
 * and height.
 */
#include "track/TerrainGenerator.h"

#include <map>
#include <unordered_map>

#include "engine/Collider.h"
#include "engine/MeshRenderer.h"
#include "engine/Physics.h"
#include "track/Track.h"
#include "track/TrackBuilder.h"

namespace vexa {

namespace {

constexpr int Grain = 8;       // metres: the finest cells, beside the road
// Must be a power of two, since Divide halves it down to 1. SizeAt returns at most 16, so a root
// cell is always split.
constexpr int RootCells = 32;  // of Grain, along a side of the largest cell
// A multiple of 16, the size of the largest leaf, so no leaf lies across two tiles.
constexpr int TileCells = 48;  // along a side of what is drawn together
constexpr float SolidTo = 46;  // metres from the road to which cars can drive on the land

// Land as cells of different sizes. Where a fine cell touches a coarse one, the coarse one takes over the
// corners on its edge, so no gap opens.
class Land {
public:
    explicit Land(const Ground& ground) : _ground(ground) {}

    // X, Z and Size count cells of Grain; ToRoad is in metres, measured from the leaf's middle.
    struct Leaf {
        int X, Z, Size;
        float ToRoad;
    };

    // How large a cell may be there.
    static int SizeAt(float toRoad, float outside, bool isNear) {
        if (toRoad < 26) return 1;
        if (toRoad < 52) return 2;
        if (toRoad < RoadMap::Reach) return 4;
        if (outside <= 0 && !isNear) return 16;
        return outside < 350 ? 4 : outside < 700 ? 8 : 16;
    }

    // Quarters a cell until SizeAt allows its size at the point nearest to the road. 1.42 is just
    // above the square root of 2, so half * 1.42 covers the way from the middle to a corner: for
    // size 4, half is 16 and 22.7 metres come off the distance.
    void Divide(int x, int z, int size) {
        const float half = static_cast<float>(size * Grain) / 2;
        const float cx = static_cast<float>(x * Grain) + half, cz = static_cast<float>(z * Grain) + half;
        const float toRoad = _ground.Road().At(cx, cz).Distance;
        const float outside = OutsideOf(cx, cz);
        // A cell that is larger than the road's reach may hide a road in its corner.
        const bool mayHideRoad = half * 1.42f > RoadMap::Reach && outside < half * 1.42f;
        const float nearest = std::max(0.0f, toRoad - half * 1.42f);
        if (size > 1 && (mayHideRoad || size > SizeAt(nearest, outside - half, _ground.Road().IsNear(cx, cz)))) {
            for (const int dx : {0, size / 2})
                for (const int dz : {0, size / 2}) Divide(x + dx, z + dz, size / 2);
            return;
        }
        _leaves.push_back({x, z, size, toRoad});
        for (const int dx : {0, size})
            for (const int dz : {0, size}) Corner(x + dx, z + dz);
    }

    const std::vector<Leaf>& Leaves() const { return _leaves; }

    // The corners around a leaf, clockwise from above, its own and those of finer neighbours.
    std::vector<Vector3>& Outline(const Leaf& leaf) {
        // The buffer is shared by all leaves, so a returned outline holds only until the next
        // call.
        _outline.clear();
        constexpr int ways[4][2] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
        int x = leaf.X, z = leaf.Z;
        // Walks the edge in steps of one Grain and takes each corner that some leaf has
        // registered. A leaf of size 2 takes 8 steps and finds its own 4 corners, plus one on each
        // side where the neighbours have size 1.
        for (const auto& way : ways)
            for (int i = 0; i < leaf.Size; ++i, x += way[0], z += way[1]) {
                const auto corner = _corners.find(KeyOf(x, z));
                if (corner != _corners.end()) _outline.push_back(corner->second);
            }
        return _outline;
    }

private:
    static std::int64_t KeyOf(int x, int z) {
        // Without the unsigned cast, the sign bits of a negative z would overwrite x in the upper
        // half.
        return static_cast<std::int64_t>(x) << 32 | static_cast<std::uint32_t>(z);
    }

    // Metres to the square round the track.
    float OutsideOf(float x, float z) const {
        const Bounds& area = _ground.Area();
        return std::hypot(std::max({area.Min.X - x, x - area.Max.X, 0.0f}),
                          std::max({area.Min.Z - z, z - area.Max.Z, 0.0f}));
    }

    // Cells that share a corner must get the same point, or the land would tear. So the first cell
    // to ask fixes it, and the shift depends on the place alone, not on the size of that cell.
    void Corner(int x, int z) {
        const auto [corner, isNew] = _corners.try_emplace(KeyOf(x, z));
        if (!isNew) return;
        auto wx = static_cast<float>(x * Grain), wz = static_cast<float>(z * Grain);
        // Corners stray from the grid, or long slopes would show it.
        const float size = static_cast<float>(
            SizeAt(_ground.Road().At(wx, wz).Distance, OutsideOf(wx, wz), _ground.Road().IsNear(wx, wz)) * Grain);
        const Vector2 astray = Vector2{Noise(wx * 0.37f + 0.5f, wz * 0.41f), Noise(wx * 0.43f, wz * 0.39f + 0.5f)};
        wx += astray.X * size * 0.42f;
        wz += astray.Y * size * 0.42f;
        corner->second = {wx, _ground.Height(wx, wz), wz};
    }

    const Ground& _ground;
    std::vector<Leaf> _leaves;
    std::unordered_map<std::int64_t, Vector3> _corners;
    std::vector<Vector3> _outline;
};

// Gives the start of the block of cells that holds this place. Negative values round down too: -10
// metres with 32 cells gives -32, where a plain cast would give 0.
int FloorTo(float metres, int cells) {
    return static_cast<int>(std::floor(metres / static_cast<float>(Grain * cells))) * cells;
}

std::vector<Ground::Bump> BumpsOf(TrackData& data) {
    std::vector<Ground::Bump> bumps;
    for (TrackSegment& slot : data.EnvironmentData.Slots) {
        const float radius = GetProperty(slot, "radius", 0.0f);
        if (radius > 0) bumps.push_back({slot.GridPosition, radius, GetProperty(slot, "height", 0.0f)});
    }
    return bumps;
}

}  // namespace

void TerrainGenerator::Execute(Track& track) {
    Ground& ground = Ground::Of(track);
    ground.Shape(Relief, BumpsOf(track.Data), static_cast<float>(track.Data.RandomSeed() % 1000));
    const Bounds& area = ground.Area();
    // From here on there is at least one colour, which level.front() and the remainder by
    // rock.size() need.
    if (area.IsEmpty() || Colors.empty()) return;

    Land land(ground);
    for (int x = FloorTo(area.Min.X - Margin, RootCells); x * Grain < area.Max.X + Margin; x += RootCells)
        for (int z = FloorTo(area.Min.Z - Margin, RootCells); z * Grain < area.Max.Z + Margin; z += RootCells)
            land.Divide(x, z, RootCells);

    const TrackBuilder& theme = *track.TrackBuilder;
    const auto colorsOf = [&](const std::vector<std::string>& names) {
        std::vector<Color> colors;
        for (const std::string& name : names) colors.push_back(theme.PaletteColor(name));
        return colors;
    };
    const std::vector<Color> level = colorsOf(Colors), rock = colorsOf(RockColors.empty() ? Colors : RockColors);
    const auto colorOr = [&](const std::string& name) {
        return name.empty() ? level.front() : theme.PaletteColor(name);
    };
    const Color high = colorOr(HighColor), shore = colorOr(ShoreColor);
    // The default stands for no water: it lies far below the land, and the test before the lake
    // looks for it.
    const float water = GetProperty(track.Data.EnvironmentData, "waterLevel", -1e6f);

    // Level ground passes softly from one colour of the theme to the next; slopes are of one colour.
    const auto paint = [&](Vector3 corner, Vector3 middle, Vector3 normal) {
        // 0 where the normal's Y is 0.9, a tilt of about 26 degrees, and 1 where it is 0.78, about
        // 39 degrees.
        const float slope = InverseLerp(0.9f, 0.78f, normal.Y);
        // Rock colours change with height and repeat. With a RockLayer of 10, a corner at 25
        // metres gets layer 52.5, halfway between colours 52 and 53, each wrapped by the size of
        // the list. The 500 keeps the layer positive for land above -500 metres, as the unsigned
        // cast needs.
        const float layer = (corner.Y + 500) / RockLayer;
        const auto below = static_cast<std::size_t>(layer);
        const Color steep = Lerp(rock[below % rock.size()], rock[(below + 1) % rock.size()],
                                 SmoothStep(0, 1, layer - static_cast<float>(below)));
        if (slope < 1 && corner.Y < water + 0.8f) return PackColor(shore);
        // Tests the triangle's centre, not the corner, so all three corners agree unless one is
        // shore.
        if (middle.Y - area.Max.Y > HighFrom) return PackColor(Lerp(high, steep, slope));
        const float patch = Clamp01(Noise(corner.X / PatchSize, corner.Z / PatchSize) * 0.7f + 0.5f);
        // With three colours, a patch of 0.75 gives place 1.5, halfway between the second and the
        // third. A patch of 1 lands on the last colour, so both indices are capped.
        const float place = patch * static_cast<float>(level.size() - 1);
        const auto index = std::min(static_cast<std::size_t>(place), level.size() - 1);
        const Color& next = level[std::min(index + 1, level.size() - 1)];
        return PackColor(Lerp(Lerp(level[index], next, place - static_cast<float>(index)), steep, slope));
    };

    std::map<std::pair<int, int>, std::shared_ptr<Mesh>> tiles;
    auto solid = std::make_shared<Mesh>();
    for (const Land::Leaf& leaf : land.Leaves()) {
        auto& tile = tiles[{FloorTo(static_cast<float>(leaf.X * Grain), TileCells),
                            FloorTo(static_cast<float>(leaf.Z * Grain), TileCells)}];
        if (!tile) {
            tile = std::make_shared<Mesh>();
            tile->Begin("track-ground");
        }
        const std::vector<Vector3>& outline = land.Outline(leaf);
        const float half = static_cast<float>(leaf.Size) / 2;
        Vector3 middle{(static_cast<float>(leaf.X) + half) * Grain, 0, (static_cast<float>(leaf.Z) + half) * Grain};
        middle.Y = ground.Height(middle.X, middle.Z);
        const bool isSolid = leaf.ToRoad < SolidTo;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const Vector3 a = outline[i], b = outline[(i + 1) % outline.size()];
            // The outline runs clockwise from above, which makes this normal point up; paint reads
            // its Y as steepness.
            const Vector3 normal = Normalized(Cross(b - a, middle - a));
            const Vector3 corners[3] = {a, b, middle}, center = (a + b + middle) / 3;
            const std::uint32_t colors[3] = {paint(a, center, normal), paint(b, center, normal),
                                             paint(middle, center, normal)};
            for (Mesh* mesh : {tile.get(), isSolid ? solid.get() : nullptr}) {
                if (!mesh) continue;
                // Triangles share no vertices, since each has its own normal and colours.
                const auto first = static_cast<std::uint32_t>(mesh->Vertices.size());
                for (int k = 0; k < 3; ++k) mesh->Add({corners[k], normal, colors[k], {corners[k].X, corners[k].Z}});
                mesh->Triangle(first, first + 1, first + 2);
            }
        }
    }

    Object& holder = ground.Owner();
    for (auto& [place, mesh] : tiles) {
        auto& renderer = Object::Create("Land", &holder).Add<MeshRenderer>();
        renderer.CastsShadow = false;
        renderer.SetMesh(mesh);
    }
    if (!solid->Indices.empty()) {
        holder.SetLayer(Physics::Layer("Track"));
        auto& collider = holder.Add<MeshCollider>();
        collider.SetSurface(&Surface::Named(theme.Ground));
        collider.SetMesh(solid);
    }
    if (water < -1e5f) return;
    auto lake = std::make_shared<Mesh>();
    lake->Begin("track-water");
    const Vector3 low{area.Min.X - Margin, water, area.Min.Z - Margin},
        far{area.Max.X + Margin, water, area.Max.Z + Margin};
    // The corners go round in the same direction as a leaf's outline, so the water faces up.
    lake->Quad(low, {low.X, water, far.Z}, far, {far.X, water, low.Z}, PackColor(colorOr(WaterColor)));
    auto& renderer = Object::Create("Water", &holder).Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(lake);
}

static RegisterComponent<TerrainGenerator> registered("TerrainGenerator");

}  // namespace vexa
