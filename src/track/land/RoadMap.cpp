#include "track/land/RoadMap.h"

#include "engine/shapes/Loft.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Grid.h"

// The roads of a track are known by their cuts. A cut is the road at one place, and stands for the eight metres around
// it. Under a bridge, the land lies lower than the road: the cut's gap tells by how many metres. Where the road lies on
// the land, the gap is 0.
//
// The ground asks here how high it has to lie so that it meets the roads around.
namespace vexa {

static constexpr float RoundingError = 1e-4f;  // a fraction of a road's length: spans so close to each other are one

// Each bridge is a span of the road: x is where it begins, y where it ends, as fractions of the road's length.
std::vector<Vector2> BridgesOf(const Track& track) {
    std::vector<Vector2> bridges;
    const Spline* center = track.CenterLine();
    if (!center) return bridges;
    const auto& segments = track.Data.TrackSegmentDatas;
    // The editor has no land that would rise with the road: there, each raised segment is a bridge.
    const bool isInEditor = track.TrackBuilder && track.TrackBuilder->Mode() == ObjectMode::Edit;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const std::string type = segments[i].BlockTypeId();
        const bool isUp = segments[i].StartElevation() > 0 || segments[i].EndElevation() > 0;
        const bool isBridge = type == "bridge" || type == "raised" || type == "high" || (isInEditor && isUp);
        if (!isBridge) continue;
        const Vector2 span{center->StartOf(i), center->StartOf(i + 1)};
        const bool goesOn = !bridges.empty() && bridges.back().Y >= span.X - RoundingError;
        if (goesOn)
            bridges.back().Y = span.Y;
        else
            bridges.push_back(span);
    }
    return bridges;
}

// A mouth is a span of the road where another road joins it. The segments there name the side in "openSide".
std::vector<Mouth> MouthsOf(const Track& track) {
    std::vector<Mouth> mouths;
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    for (std::size_t i = 0; center && i < segments.size(); ++i) {
        const std::string side = GetProperty(segments[i], "openSide", "");
        if (side.empty()) continue;
        const Mouth mouth{center->StartOf(i), center->StartOf(i + 1), side == "left"};
        const bool goesOn =
            !mouths.empty() && mouths.back().IsLeft == mouth.IsLeft && mouths.back().To >= mouth.From - RoundingError;
        if (goesOn)
            mouths.back().To = mouth.To;
        else
            mouths.push_back(mouth);
    }
    return mouths;
}

// The gap below a bridge, `distance` metres along the road; 0 where the bridge doesn't reach. From the ends of a bridge
// inwards the land falls, until it is at its deepest.
static float GapBelow(Vector2 bridge, const Spline& path, float distance) {
    constexpr float LeastGap = 0.3f;      // metres
    constexpr float GapPerMetre = 0.45f;  // metres deeper for each metre from an end
    constexpr float FarFromEnd = RoadMap::DeepestGap / GapPerMetre;
    // Where a road ends in the air, the land stays deep.
    const bool beginsInAir = !path.Closed && bridge.X <= 0, endsInAir = !path.Closed && bridge.Y >= 1;
    const float fromStart = beginsInAir ? FarFromEnd : distance - bridge.X * path.Length();
    const float toEnd = endsInAir ? FarFromEnd : bridge.Y * path.Length() - distance;
    const float fromNearerEnd = std::min(fromStart, toEnd);
    return fromNearerEnd > 0 ? std::min(RoadMap::DeepestGap, LeastGap + fromNearerEnd * GapPerMetre) : 0;
}

static RoadMap::CutSummary SummaryOf(const RoadMap::Cut& cut) {
    const Vector3 forward = cut.Frame.Forward, right = cut.Frame.Right;
    const float flat = std::hypot(forward.X, forward.Z);
    return {.Position = cut.Frame.Position,
            .Along = {forward.X / flat, forward.Z / flat},
            .Slope = forward.Y / flat,
            .Bank = right.Y / std::hypot(right.X, right.Z),
            .Gap = cut.Gap};
}

void RoadMap::AddRoad(const Spline& path, const std::vector<Vector2>& bridges) {
    float distance = 0;
    const std::size_t cutsBefore = _cuts.size();  // of the roads that were added earlier
    for (const SplineFrame& frame : CutSpline(path, 0, 1)) {
        const bool isFirstOfRoad = _cuts.size() == cutsBefore;
        if (!isFirstOfRoad) distance += Distance(_cuts.back().Frame.Position, frame.Position);
        Cut cut{frame, distance, 0};
        for (const Vector2 bridge : bridges)
            if (const float gap = GapBelow(bridge, path, distance); gap > 0) cut.Gap = gap;
        _cuts.push_back(cut);
        _summaries.push_back(SummaryOf(cut));
    }
}

// The ground is divided into cells, in order to find quickly which roads are near a place. CutsNear looks up a place in
// small cells. Remoteness only tells roughly how far the nearest road is, and uses wide cells of two sizes.
static constexpr float CellSize = 32;              // metres
static constexpr float WideCells[2] = {100, 500};  // metres

RoadMap::RoadMap(const Track& track) : _halfWidth(track.RoadWidth / 2) {
    const Spline* center = track.CenterLine();
    if (!center) return;
    AddRoad(*center, BridgesOf(track));
    for (const Track::SideRoad& road : track.SideRoads) AddRoad(road.Path, road.Bridges);
    for (std::uint32_t i = 0; i < _cuts.size(); ++i) {
        const Vector3 at = _cuts[i].Frame.Position;
        // For Remoteness: marks the wide cell in which the cut lies, and the cells next to that one.
        for (int level = 0; level < 2; ++level) {
            const int cx = CellAt(at.X, WideCells[level]), cz = CellAt(at.Z, WideCells[level]);
            for (int x = cx - 1; x <= cx + 1; ++x)
                for (int z = cz - 1; z <= cz + 1; ++z) _around[level].insert(CellKey(x, z));
        }
        // For CutsNear: lists the cut in every small cell within its reach. So CutsNear needs to look only into the
        // cell in which a place lies.
        for (int x = CellAt(at.X - Reach, CellSize); x <= CellAt(at.X + Reach, CellSize); ++x)
            for (int z = CellAt(at.Z - Reach, CellSize); z <= CellAt(at.Z + Reach, CellSize); ++z)
                _near[CellKey(x, z)].push_back(i);
    }
}

// The way from the middle of the road at this cut to the place (x, z). The result's X is how many metres the way
// leads across the road, and its Y how many it leads along the road.
Vector2 RoadMap::CutSummary::WayTo(float x, float z) const {
    const float dx = x - Position.X, dz = z - Position.Z;
    return {dx * Along.Y - dz * Along.X, dx * Along.X + dz * Along.Y};
}

const std::vector<std::uint32_t>* RoadMap::CutsNear(float x, float z) const {
    const auto cell = _near.find(CellKey(CellAt(x, CellSize), CellAt(z, CellSize)));
    return cell == _near.end() ? nullptr : &cell->second;
}

// The squared distance from a place to the eight metres of road that a cut stands for. `way` is the way from the cut to
// the place, as WayTo gives it.
static float SquaredDistance(Vector2 way) {
    constexpr float ToEnd = 4;  // metres from the cut to each end of its eight metres
    const float beyond = std::max(0.0f, std::abs(way.Y) - ToEnd);
    return way.X * way.X + beyond * beyond;
}

float RoadMap::DistanceAt(float x, float z) const {
    const std::vector<std::uint32_t>* cuts = CutsNear(x, z);
    if (!cuts) return Place{}.Distance;  // a very large one, since no road is within reach
    float nearest = 1e18f;
    for (const std::uint32_t index : *cuts) nearest = std::min(nearest, SquaredDistance(_summaries[index].WayTo(x, z)));
    return std::sqrt(nearest);
}

namespace {

// The mean of what several cuts ask of the ground. Near cuts weigh most.
struct Mean {
    float Weight = 0, Height = 0, Hold = 0;  // sums; Hold is how closely the ground is to follow the height

    void Add(const RoadMap::CutSummary& cut, float roadHeight, float squaredDistance) {
        const float spread = squaredDistance + 1;
        const float weight = 1 / (spread * spread * spread);
        Weight += weight;
        Height += weight * (roadHeight - cut.Gap);
        Hold += weight * (1 - cut.Gap / RoadMap::DeepestGap);
    }
};

}  // namespace

RoadMap::Place RoadMap::At(float x, float z) const {
    constexpr float SlopeReach = 6;  // metres before and behind a cut for which the road keeps its slope
    constexpr float Verge = 8;       // metres beside the road that are banked with it
    // Up to this distance from a road's centre, the land may not rise over the road, even when a higher road passes
    // near. The distance reaches well beyond the verge, because the land's triangles are large: one that rises behind
    // the verge may begin on the verge, and would cover it.
    constexpr float KeptLow = 19;     // metres
    constexpr float Steepest = 1.5f;  // metres by which the land may rise for each metre beyond KeptLow

    Place place;
    const std::vector<std::uint32_t>* cuts = CutsNear(x, z);
    if (!cuts) return place;
    Mean land, bridges;
    float heightLimit = 1e9f;                      // the land may not rise above this height
    float nearest = 1e18f, nearestOnLand = 1e18f;  // squared distances
    const CutSummary* nearestCut = nullptr;
    for (const std::uint32_t index : *cuts) {
        const CutSummary& cut = _summaries[index];
        const auto [across, along] = cut.WayTo(x, z);
        const float squared = SquaredDistance({across, along});
        if (squared < nearest) {
            nearest = squared;
            nearestCut = &cut;
        }
        const bool isBridge = cut.Gap > 0;
        if (!isBridge) nearestOnLand = std::min(nearestOnLand, squared);

        const float roadHeight = cut.Position.Y + cut.Slope * std::clamp(along, -SlopeReach, SlopeReach) +
                                 cut.Bank * std::clamp(across, -_halfWidth - Verge, _halfWidth + Verge);
        const bool isBesideCut = std::abs(along) < SlopeReach;
        if (isBesideCut)
            heightLimit = std::min(heightLimit, roadHeight + Steepest * std::max(0.0f, std::abs(across) - KeptLow));
        Mean& mean = isBridge ? bridges : land;
        mean.Add(cut, roadHeight, squared);
    }
    place.Forward = {nearestCut->Along.X, nearestCut->Slope, nearestCut->Along.Y};
    place.Distance = std::sqrt(nearest);
    place.DistanceOnLand = std::sqrt(nearestOnLand);

    // Right beside a road on land only that road counts, whatever bridge passes above it. Farther away, bridges count
    // more and more.
    constexpr float BridgesCountFrom = 12, BridgesCountFullyFrom = 34;  // metres from the nearest road on land
    const float awayFromRoad = InverseLerp(BridgesCountFrom, BridgesCountFullyFrom, place.DistanceOnLand);
    const float bridgeShare = land.Weight > 0 ? SmoothStep(0, 1, awayFromRoad) : 1;
    const float weight = land.Weight + bridgeShare * bridges.Weight;
    place.Height = std::min((land.Height + bridgeShare * bridges.Height) / weight, heightLimit);
    place.Hold = (land.Hold + bridgeShare * bridges.Hold) / weight;
    return place;
}

// 0 when a road runs through the place's cell or one next to it; 1 when that is true of the wider cells; else 2.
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
