#include "track/scenery/RoadSideObjectGenerator.h"

#include <fmt/format.h>

#include "track/build/ObjectOnTrack.h"
#include "track/build/RoadWidth.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryBatch.h"
#include "track/scenery/SceneryModel.h"
#include "track/scenery/SceneryPiece.h"

namespace vexa {

// On each side of the road runs a line, and things are scattered along it. There are two kinds: trees, rocks and the
// like are turned by chance; boards, posts and spectators stand along the road, and face it (`FacesRoad`).
//
// A theme's distances are meant for a road of the usual width. On a narrower road, each edge lies nearer to
// the middle by RoadInset.

static const std::string PlainSphere = "sphere";  // is placed when a generator names no models
// All in metres.
constexpr float RailReach = 12;       // from the road's middle to the back of its rail
constexpr float CarReach = 30;        // from the road, as far as a car may get before it is put back
constexpr float LevelReach = 4.5f;    // above or below the road, where things that face it may stand
constexpr float SmallestFoot = 0.3f;  // radius
constexpr float DeepestBed = 9;       // a thing that had to be sunk deeper would stand at the edge of a cliff

float RoadSideObjectGenerator::GetRandomFloat(float min, float max) {
    return static_cast<float>(GetRandomInt(static_cast<int>(min * 10000), static_cast<int>(max * 10000))) / 10000;
}

int RoadSideObjectGenerator::GetRandomInt(int min, int max) { return _random.Range(min, max); }

// Whether a thing that was placed by hand covers the ground at `at`, or within `room` metres of `at`. Scenery would
// grow through that thing.
static bool IsTaken(const Track& track, Vector3 at, float room) {
    constexpr float Filled = 0.6f;  // a thing covers the ground up to this share of its radius, `Size`
    return std::ranges::any_of(track.ObjectsOnTrack, [&](const ObjectOnTrack* object) {
        if (!object || object->Data().ObjectSnapMode != ObjectSnapMode::SnapToGrid) return false;
        const Vector3 place = object->Owner().Position();
        return std::hypot(place.X - at.X, place.Z - at.Z) < object->Size * Filled + room;
    });
}

// Whether a thing that spans the road, such as an arch, has a leg within `room` metres of `at`. Such legs stand where
// boards and spectators would.
static bool IsAtLeg(const Track& track, Vector3 at, float room) {
    constexpr float Span = 18;      // metres from the middle of the road, within which the legs stand
    constexpr float Thick = 0.25f;  // a leg reaches this share of the thing's size forward, and as much backward
    return std::ranges::any_of(track.ObjectsOnTrack, [&](const ObjectOnTrack* object) {
        if (!object || object->Data().ObjectSnapMode != ObjectSnapMode::SnapBySplineDistance) return false;
        const Vector3 way = at - object->Owner().Position();
        if (std::hypot(way.X, way.Z) > Span + room) return false;
        const bool hasModel = object->Owner().Get<SceneryPiece>();
        if (!hasModel) return false;  // such as a row of coins: it has no legs
        const float alongRoad = std::abs(Dot(way, object->Owner().Rotation() * Vector3{0, 0, 1}));
        return alongRoad < object->Size * Thick + room;
    });
}

// Whether `at` lies beside a bridge, where the bridge's own railing stands.
bool RoadSideObjectGenerator::IsAtRailing(const Spline& road, Vector3 at) const {
    constexpr float RailingEnds = 8;  // metres by which the railing reaches past the bridge's ends
    if (_bridges.empty()) return false;
    const float share = road.Nearest(at).Fraction, ends = RailingEnds / road.Length();
    return std::ranges::any_of(_bridges,
                               [&](Vector2 bridge) { return share > bridge.X - ends && share < bridge.Y + ends; });
}

// The lowest ground below a thing's foot: on a slope, its lower side must reach the ground, too.
static float FootingOf(const Ground& ground, Vector3 at, float radius) {
    float lowest = at.Y;
    for (const Vector2 way : {Vector2{1, 0}, {0, 1}, {-1, 0}, {0, -1}})
        lowest = std::min(lowest, ground.BuiltHeight(at.X + way.X * radius, at.Z + way.Y * radius));
    return lowest;
}

// How steeply the ground at `at` rises in the direction `along`: metres of height for each metre of way. It is measured
// over the width of a group of people.
static float SlopeAlong(const Ground& ground, Vector3 at, Vector3 along) {
    constexpr float Reach = 3;  // metres
    const float length = std::hypot(along.X, along.Z);
    const float x = along.X / length * Reach, z = along.Z / length * Reach;
    return (ground.BuiltHeight(at.X + x, at.Z + z) - ground.BuiltHeight(at.X - x, at.Z - z)) / (2 * Reach);
}

bool RoadSideObjectGenerator::IsInsideBend(float radius, bool isRight) const {
    const bool isStraight = radius == 0, bendsToRight = radius > 0;
    const bool isTight = std::abs(radius) < InsideBends;
    return !isStraight && isTight && bendsToRight == isRight;
}

// A mistyped number in a theme would place things without end, or some as large as the land.
void RoadSideObjectGenerator::KeepWithinBounds() {
    const auto keep = [this](const char* field, float& value, float least, float most) {
        if (value >= least && value <= most) return;
        LogError(fmt::format("{}: {} is {}, not from {} to {}", Name(), field, value, least, most));
        value = std::clamp(value, least, most);
    };
    keep("LengthStepMin", LengthStepMin, 1, 10'000);
    keep("LengthStepMax", LengthStepMax, LengthStepMin, 10'000);
    keep("ScaleMin", ScaleMin, 0.1f, 10);
    keep("ScaleMax", ScaleMax, ScaleMin, 10);
}

bool RoadSideObjectGenerator::HasRoom(const Track& track, const Spot& spot, const SceneryModel& model) const {
    if (!FacesRoad) {
        // Nearer to the road, a tree or a rock would grow through the rail.
        const float least = RailReach - RoadInset(track) + model.Room * spot.Scale;
        return spot.Road.Distance >= least && !IsTaken(track, spot.At, 0);
    }
    const bool isPost = model.Room <= 0;
    if (isPost) return !IsAtRailing(*track.CenterLine(), spot.At);  // on a bridge, the railing stands there
    return !IsTaken(track, spot.At, model.Room) && !IsAtLeg(track, spot.At, model.Room);
}

bool RoadSideObjectGenerator::IsGoodGround(const Ground& ground, const Spot& spot, const Spline& road) const {
    if (FacesRoad) return std::abs(spot.At.Y - road.At(spot.Share).Y) <= LevelReach;
    return !ground.IsHollow(spot.At.X, spot.At.Z) && !ground.IsSteep(spot.At.X, spot.At.Z);
}

Matrix4 RoadSideObjectGenerator::StandOn(const Ground& ground, const Spot& spot, const Spline& road,
                                         const SceneryModel& model) const {
    Vector3 at = spot.At;
    at.Y = FootingOf(ground, at, std::max(model.Solid, SmallestFoot) * spot.Scale);
    if (OverlooksRails) {
        // Where the land is lower than the road, the thing is lifted to the height at which the rail stands.
        const SplineFrame frame = road.FrameAt(spot.Share);
        const Vector3 rail = frame.Position + frame.Right * (spot.IsRight ? RailReach : -RailReach);
        at.Y = std::max(at.Y, rail.Y);
    }
    // Boards and rows of people are long in Z. So their Z axis follows the road.
    const Quaternion rotation = FacesRoad ? Quaternion::LookRotation({spot.Road.Forward.X, 0, spot.Road.Forward.Z})
                                          : Quaternion::Euler(0, spot.Turn, 0);
    Matrix4 place = Matrix4::Transform(at, rotation, {spot.Scale, spot.Scale, spot.Scale});
    // A row of people leans with the ground: some would hover otherwise, and others sink in. The other things that
    // face the road are boards, which overlook the rails, and posts, which have no second leg.
    const bool isRowOfPeople = FacesRoad && !OverlooksRails && model.Legs.size() > 1;
    if (isRowOfPeople) {
        Vector4& alongRow = place.M[2];
        alongRow.Y = SlopeAlong(ground, at, spot.Road.Forward) * spot.Scale;
    }
    return place;
}

std::optional<Matrix4> RoadSideObjectGenerator::PlaceFor(const std::string& name, Spot spot, const Track& track,
                                                         const Ground& ground) const {
    const Spline& road = *track.CenterLine();
    const bool isOnlyFelt = !track.TrackBuilder->IsSeen;  // then only what a car may hit is placed
    if (isOnlyFelt && spot.Road.Distance >= CarReach) return {};
    if (spot.Road.Distance < Clearance - RoadInset(track)) return {};
    if (InsideBends > 0 && !IsInsideBend(road.FrameAt(spot.Share).Radius, spot.IsRight)) return {};
    const SceneryModel& model = SceneryModel::Get(name, *track.TrackBuilder);
    if (isOnlyFelt && model.Solid <= 0) return {};
    if (!HasRoom(track, spot, model)) return {};
    spot.At.Y = ground.BuiltHeight(spot.At.X, spot.At.Z);
    if (spot.At.Y < _shore || !IsGoodGround(ground, spot, road)) return {};

    Matrix4 place = StandOn(ground, spot, road, model);
    const float gap = model.GapBelow(place, ground);  // 0 for a board, which isn't bedded: it stays lifted
    if (gap > DeepestBed) return {};
    place.M[3].Y -= gap;
    return place;
}

RoadSideObjectGenerator::Spot RoadSideObjectGenerator::DrawSpot(const Spline& line, float along, bool isRight) {
    Spot spot{.Share = along / line.Length(), .IsRight = isRight};
    // One random number decides both size and heading. It comes from the same range as the shifts below: with any
    // other range, the scenery of all tracks would change.
    const float chance = GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
    spot.Scale = MapTo(chance, ShiftRadiusMin, ShiftRadiusMax, ScaleMin, ScaleMax);
    spot.Turn = chance * 977;  // a large factor, so that all headings come about
    spot.At = line.At(spot.Share);
    spot.At.X += GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
    spot.At.Z += GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
    return spot;
}

void RoadSideObjectGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return;
    if (ObjectSources.empty())
        engine::Log(Name() + ": No objectsources. Will create spheres. (You may want to disable this generator)");
    KeepWithinBounds();
    if (!track.TrackBuilder->IsSeen && Clearance >= CarReach) return;  // without a screen nothing is needed out there

    constexpr float NoWater = -1e6f;  // metres: far below all land
    _bridges = BridgesOf(track);
    _shore = GetProperty(track.Data.EnvironmentData, "waterLevel", NoWater) + 0.4f;  // metres: clear of the water
    SceneryBatch& batch = SceneryBatch::Of(track);
    const Ground& ground = Ground::Of(track);
    for (const bool isRight : {true, false}) {
        // With a factor of 0, all tracks get the same random numbers. Without VariesByTrack, this holds for the right
        // side of the road. The left side always has random numbers of its own on each track.
        int seedFactor = isRight ? 0 : 1;
        if (VariesByTrack) ++seedFactor;
        _random = Random(static_cast<std::uint64_t>(seedFactor * track.Data.RandomSeed()));
        // No theme turns TrackOutlineCentered off. So this is the distance between the two lines, and each of them
        // moves in by RoadInset.
        const float outline = TrackOutlineSize - 2 * RoadInset(track);
        const Spline line = center->Outline(isRight ? outline : -outline, TrackOutlineCentered);
        for (float along = 0; along < line.Length(); along += GetRandomFloat(LengthStepMin, LengthStepMax)) {
            Spot spot = DrawSpot(line, along, isRight);
            const int chosen = GetRandomInt(0, static_cast<int>(ObjectSources.size()));  // never the size itself
            const std::string& name =
                ObjectSources.empty() ? PlainSphere : ObjectSources[static_cast<std::size_t>(chosen)];
            spot.Road = ground.Road().At(spot.At.X, spot.At.Z);
            const bool isInReachOfCars = spot.Road.Distance < CarReach;
            if (const std::optional<Matrix4> place = PlaceFor(name, spot, track, ground))
                batch.Add(name, *place, *track.TrackBuilder, isInReachOfCars);
        }
    }
}

static RegisterComponent<RoadSideObjectGenerator> registered("RoadSideObjectGenerator");

}  // namespace vexa
