#include "track/land/RoadMap.h"

#include "engine/shapes/Loft.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Grid.h"

namespace vexa {

namespace {

constexpr float CellSize = 32;              // metres
constexpr float WideCells[2] = {100, 500};  // metres: the cells of Remoteness
constexpr float LeastGap = 0.3f;            // metres between the land and the ends of a bridge
constexpr float DeepestGap = 11;            // metres below a long bridge
constexpr float GapPerMetre = 0.45f;        // metres by which the land falls for each metre from a bridge's end
constexpr float Verge = 8;                  // metres beside the road that are banked with it
// A cut is the road at one place. So many metres before and behind it, the road keeps the cut's slope.
constexpr float SlopeReach = 6;
// Metres from a road's centre within which no other road lifts the land. They reach beyond the verge: a triangle of the
// land that begins farther out may lie over it.
constexpr float KeptLow = 19;
constexpr float Steepest = 1.5f;  // metres by which the land may rise for each metre beyond KeptLow
constexpr float BridgesCountFrom = 12, BridgesCountFullyFrom = 34;  // metres from the nearest road on land

// The squared distance to a cut, which stands for the eight metres of road around it. `way` is what WayTo gives.
float SquaredDistance(Vector2 way) {
    const float beyond = std::max(0.0f, std::abs(way.Y) - 4);
    return way.X * way.X + beyond * beyond;
}

}  // namespace

std::vector<Vector2> BridgesOf(const Track& track) {
    std::vector<Vector2> bridges;
    const Spline* center = track.CenterLine();
    if (!center) return bridges;
    const auto& segments = track.Data.TrackSegmentDatas;
    // The editor has no land that would rise with the road: there, each raised segment is a bridge.
    const bool isInEditor = track.TrackBuilder && track.TrackBuilder->Mode() == ObjectMode::Edit;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const std::string type = segments[i].BlockTypeId();
        const bool isUp = isInEditor && (segments[i].StartElevation() > 0 || segments[i].EndElevation() > 0);
        if (type != "bridge" && type != "raised" && type != "high" && !isUp) continue;
        const Vector2 span{center->StartOf(i), center->StartOf(i + 1)};
        if (!bridges.empty() && bridges.back().Y >= span.X - 1e-4f)
            bridges.back().Y = span.Y;
        else
            bridges.push_back(span);
    }
    return bridges;
}

std::vector<Mouth> MouthsOf(const Track& track) {
    std::vector<Mouth> mouths;
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    for (std::size_t i = 0; center && i < segments.size(); ++i) {
        const std::string side = GetProperty(segments[i], "openSide", "");
        if (side.empty()) continue;
        const Mouth mouth{center->StartOf(i), center->StartOf(i + 1), side == "left"};
        if (!mouths.empty() && mouths.back().IsLeft == mouth.IsLeft && mouths.back().To >= mouth.From - 1e-4f)
            mouths.back().To = mouth.To;
        else
            mouths.push_back(mouth);
    }
    return mouths;
}

void RoadMap::AddRoad(const Spline& path, const std::vector<Vector2>& bridges) {
    float distance = 0;
    const std::size_t first = _cuts.size();
    for (const SplineFrame& frame : CutSpline(path, 0, 1)) {
        if (_cuts.size() > first) distance += Distance(_cuts.back().Frame.Position, frame.Position);
        Cut cut{frame, distance, 0};
        for (const Vector2 bridge : bridges) {
            constexpr float FarIn = DeepestGap / GapPerMetre;  // metres from an end to where the land is at its deepest
            // Where a road ends in the air, the land stays as deep as below its bridge.
            const bool begins = path.Closed || bridge.X > 0, ends = path.Closed || bridge.Y < 1;
            const float fromStart = begins ? distance - bridge.X * path.Length() : FarIn;
            const float toEnd = ends ? bridge.Y * path.Length() - distance : FarIn;
            const float inside = std::min(fromStart, toEnd);
            if (inside > 0) cut.Gap = std::min(DeepestGap, LeastGap + inside * GapPerMetre);
        }
        _cuts.push_back(cut);
        const float flat = std::hypot(frame.Forward.X, frame.Forward.Z);
        _ridges.push_back({frame.Position,
                           {frame.Forward.X / flat, frame.Forward.Z / flat},
                           frame.Forward.Y / flat,
                           frame.Right.Y / std::hypot(frame.Right.X, frame.Right.Z),
                           cut.Gap});
    }
}

RoadMap::RoadMap(const Track& track) : _halfWidth(track.RoadWidth / 2) {
    const Spline* center = track.CenterLine();
    if (!center) return;
    AddRoad(*center, BridgesOf(track));
    for (const Track::SideRoad& road : track.SideRoads) AddRoad(road.Path, road.Bridges);
    for (std::uint32_t i = 0; i < _cuts.size(); ++i) {
        const Vector3 at = _cuts[i].Frame.Position;
        for (int level = 0; level < 2; ++level) {
            const int cx = CellAt(at.X, WideCells[level]), cz = CellAt(at.Z, WideCells[level]);
            for (int x = cx - 1; x <= cx + 1; ++x)
                for (int z = cz - 1; z <= cz + 1; ++z) _around[level].insert(CellKey(x, z));
        }
        for (int x = CellAt(at.X - Reach, CellSize); x <= CellAt(at.X + Reach, CellSize); ++x)
            for (int z = CellAt(at.Z - Reach, CellSize); z <= CellAt(at.Z + Reach, CellSize); ++z)
                _near[CellKey(x, z)].push_back(i);
    }
}

Vector2 RoadMap::Ridge::WayTo(float x, float z) const {
    const float dx = x - Position.X, dz = z - Position.Z;
    return {dx * Along.Y - dz * Along.X, dx * Along.X + dz * Along.Y};
}

const std::vector<std::uint32_t>* RoadMap::CutsNear(float x, float z) const {
    const auto cell = _near.find(CellKey(CellAt(x, CellSize), CellAt(z, CellSize)));
    return cell == _near.end() ? nullptr : &cell->second;
}

float RoadMap::DistanceAt(float x, float z) const {
    const std::vector<std::uint32_t>* cuts = CutsNear(x, z);
    if (!cuts) return Place{}.Distance;
    float nearest = 1e18f;
    for (const std::uint32_t index : *cuts) nearest = std::min(nearest, SquaredDistance(_ridges[index].WayTo(x, z)));
    return std::sqrt(nearest);
}

RoadMap::Place RoadMap::At(float x, float z) const {
    Place place;
    const std::vector<std::uint32_t>* cuts = CutsNear(x, z);
    if (!cuts) return place;
    // Sums over the cuts around, in which the near ones weigh most. Hold is how closely the ground follows the height.
    struct {
        float Weight = 0, Height = 0, Hold = 0;
    } land, bridges;
    float nearest = 1e18f, nearestOnLand = 1e18f;  // squared
    float highest = 1e9f;                          // the land may rise up to here
    const Ridge* nearestRidge = nullptr;
    for (const std::uint32_t index : *cuts) {
        const Ridge& ridge = _ridges[index];
        const auto [across, along] = ridge.WayTo(x, z);
        const float squared = SquaredDistance({across, along});
        if (squared < nearest) {
            nearest = squared;
            nearestRidge = &ridge;
        }
        if (ridge.Gap <= 0) nearestOnLand = std::min(nearestOnLand, squared);
        const float road = ridge.Position.Y + ridge.Slope * std::clamp(along, -SlopeReach, SlopeReach) +
                           ridge.Bank * std::clamp(across, -_halfWidth - Verge, _halfWidth + Verge);
        if (std::abs(along) < SlopeReach)
            highest = std::min(highest, road + Steepest * std::max(0.0f, std::abs(across) - KeptLow));
        const float spread = squared + 1;
        const float weight = 1 / (spread * spread * spread);
        auto& sum = ridge.Gap > 0 ? bridges : land;
        sum.Weight += weight;
        sum.Height += weight * (road - ridge.Gap);
        sum.Hold += weight * (1 - ridge.Gap / DeepestGap);
    }
    place.Forward = {nearestRidge->Along.X, nearestRidge->Slope, nearestRidge->Along.Y};
    place.Distance = std::sqrt(nearest);
    place.DistanceOnLand = std::sqrt(nearestOnLand);
    // Right beside a road on land only that road counts, whatever bridge passes above it.
    const float awayFromRoad = InverseLerp(BridgesCountFrom, BridgesCountFullyFrom, place.DistanceOnLand);
    const float share = land.Weight > 0 ? SmoothStep(0, 1, awayFromRoad) : 1;
    const float weight = land.Weight + share * bridges.Weight;
    place.Height = std::min((land.Height + share * bridges.Height) / weight, highest);
    place.Hold = (land.Hold + share * bridges.Hold) / weight;
    return place;
}

int RoadMap::Remoteness(float x, float z) const {
    for (int level = 0; level < 2; ++level)
        if (_around[level].contains(CellKey(CellAt(x, WideCells[level]), CellAt(z, WideCells[level])))) return level;
    return 2;
}

Bounds RoadMap::Area() const {
    Bounds area;
    for (const Cut& cut : _cuts) area.Add(cut.Frame.Position);
    return area;
}

}  // namespace vexa
