#include "track/land/TerrainGenerator.h"

#include <algorithm>
#include <map>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/LandPaint.h"
#include "vehicle/drive/LandTints.h"

// The land is made of square cells, and each cell of flat faces. All faces are drawn. Near the road they are also
// solid, so that cars can drive on them. Trees and the like are set on the faces of all but the largest cells.
//
// A race without a picture needs no land to look at. Its track is built with TrackBuilder::IsSeen false, and then there
// is land only near the road.
namespace vexa {

namespace {

constexpr float SolidTo = 30;  // metres from the road within which the land is solid
// In a race without a picture, the land ends this many metres from the road. It reaches a little farther than the solid
// land, because the height of the land around a tree also decides where the tree stands. So all trees on the solid land
// stand exactly where they stand in a race with a picture.
constexpr float UnseenTo = SolidTo + 2 * LandCells::Grain;
constexpr float UnseenMargin = 60;  // metres around the track that are divided into cells in a race without a picture
static_assert(UnseenMargin >= UnseenTo);

constexpr float TileSize = 384;    // metres across a piece of land that is drawn as one mesh
constexpr int LargestFooting = 8;  // size of the largest cells on which things stand, in units of Grain
constexpr float VergeReach = 50;   // metres from the road up to which it colours the land
constexpr float NoWater = -1e6f;   // the water level of land without water

// The hills and hollows of the track. Its record keeps each of them as a slot, with a place, a radius and a height.
std::vector<Ground::Bump> BumpsOf(TrackData& data) {
    std::vector<Ground::Bump> bumps;
    for (TrackSegment& slot : data.EnvironmentData.Slots) {
        const float radius = GetProperty(slot, "radius", 0.0f);
        if (radius > 0) bumps.push_back({slot.GridPosition, radius, GetProperty(slot, "height", 0.0f)});
    }
    return bumps;
}

// `toRoad` is how far each corner is from the road, in metres.
void AddShownFace(Mesh& mesh, const Vector3 (&corners)[3], const float (&toRoad)[3], Vector3 normal,
                  const LandPaint& paint) {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    const Vector3 middle = (corners[0] + corners[1] + corners[2]) / 3;
    for (int i = 0; i < 3; ++i)
        mesh.Add({corners[i], normal, paint.At(corners[i], middle, normal, toRoad[i]), {corners[i].X, corners[i].Z}});
    mesh.Triangle(first, first + 1, first + 2);
}

void AddSolidFace(Mesh& mesh, const Vector3 (&corners)[3], Vector3 normal) {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vector3 corner : corners) mesh.Add({corner, normal, 0xffffffff, {}});
    mesh.Triangle(first, first + 1, first + 2);
}

}  // namespace

void TerrainGenerator::Execute(Track& track) {
    Ground& ground = Ground::Of(track);
    const auto seed = static_cast<float>(track.Data.RandomSeed() % 1000);
    ground.SetShape(Relief, BumpsOf(track.Data), seed);
    if (ground.Area().IsEmpty() || Colors.empty()) return;
    constexpr float Paler = 0.3f;  // how much paler the dust behind tyres is than the ground from which it comes
    constexpr Color White{1, 1, 1, 1};
    for (const std::string& name : ThrownColors)
        ground.Owner().GetOrAdd<LandTints>().Colors.push_back(
            Lerp(track.TrackBuilder->PaletteColor(name), White, Paler));

    const float water = GetProperty(track.Data.EnvironmentData, "waterLevel", NoWater);
    const LandPaint paint(*this, *track.TrackBuilder, water, ground.Area().Max.Y);
    LandCells cells(ground, track.TrackBuilder->IsSeen ? Margin : UnseenMargin);
    std::map<std::pair<int, int>, std::vector<LandCells::Cell>> tiles;
    const auto tileOf = [](int along) {
        return static_cast<int>(std::floor(static_cast<float>(along * LandCells::Grain) / TileSize));
    };
    for (const LandCells::Cell& cell : cells.All()) tiles[{tileOf(cell.X), tileOf(cell.Z)}].push_back(cell);
    for (const auto& [place, tile] : tiles) AddTile(track, ground, cells, tile, paint);
    if (water > NoWater && track.TrackBuilder->IsSeen) AddWater(track, ground, cells, water);
}

void TerrainGenerator::AddTile(const Track& track, Ground& ground, LandCells& cells,
                               const std::vector<LandCells::Cell>& tile, const LandPaint& paint) const {
    auto shown = std::make_shared<Mesh>(), solid = std::make_shared<Mesh>();
    shown->Begin("track-ground");
    // Most cells have four faces of three corners each. Cells beside smaller ones have a few more.
    constexpr std::size_t CornersOfCell = 14;  // on average, roughly
    shown->Vertices.reserve(tile.size() * CornersOfCell);
    shown->Indices.reserve(tile.size() * CornersOfCell);
    const bool isSeen = track.TrackBuilder->IsSeen;
    std::vector<float> toRoad;  // metres from each corner of the cell's outline to the road
    for (const LandCells::Cell& cell : tile) {
        if (!isSeen && cell.ToRoad > UnseenTo) continue;
        const Vector3 middle = cells.MiddleOf(cell);
        const std::vector<Vector3>& outline = cells.OutlineOf(cell);
        toRoad.assign(outline.size(), cell.ToRoad);  // exact enough where the road doesn't colour the land
        const bool isColouredByRoad = isSeen && cell.ToRoad < VergeReach;
        if (isColouredByRoad)
            std::ranges::transform(outline, toRoad.begin(),
                                   [&](Vector3 corner) { return ground.Road().DistanceAt(corner.X, corner.Z); });
        // A face lies between each side of the outline and the middle.
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const std::size_t next = (i + 1) % outline.size();
            const Vector3 corners[3] = {outline[i], outline[next], middle};
            const Vector3 normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
            if (cell.Size <= LargestFooting) ground.AddFace(corners);
            if (isSeen) AddShownFace(*shown, corners, {toRoad[i], toRoad[next], cell.ToRoad}, normal, paint);
            if (cell.ToRoad <= SolidTo) AddSolidFace(*solid, corners, normal);
        }
    }
    Object& land = Object::Create("Land", &ground.Owner());
    auto& renderer = land.Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(shown);
    if (solid->Indices.empty()) return;
    land.SetLayer(Physics::Layer("Track"));
    auto& collider = land.Add<MeshCollider>();
    collider.SetSurface(&Surface::Named(track.TrackBuilder->Ground));
    collider.SetMesh(solid);
}

void TerrainGenerator::AddWater(const Track& track, const Ground& ground, LandCells& cells, float height) const {
    const std::uint32_t color = PackColor(WaterColor.empty() ? Color() : track.TrackBuilder->PaletteColor(WaterColor));
    auto water = std::make_shared<Mesh>();
    water->Begin(WaterMaterial);
    // Water is laid only over lower land, and in pieces, so that haze and light vary over it.
    for (const LandCells::Cell& cell : cells.All()) {
        const std::vector<Vector3>& outline = cells.OutlineOf(cell);
        if (std::ranges::min(outline, {}, &Vector3::Y).Y > height) continue;
        const auto first = static_cast<std::uint32_t>(water->Vertices.size());
        for (const Vector3 corner : outline)
            water->Add({{corner.X, height, corner.Z}, Vector3::Up, color, {corner.X, corner.Z}});
        for (std::uint32_t i = 2; i < outline.size(); ++i) water->Triangle(first, first + i - 1, first + i);
    }
    auto& renderer = Object::Create("Water", &ground.Owner()).Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(water);
}

static RegisterComponent<TerrainGenerator> registered("TerrainGenerator");

}  // namespace vexa
