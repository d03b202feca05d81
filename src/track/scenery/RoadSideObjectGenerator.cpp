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

static const std::string PlainSphere = "sphere";  // stands for the models that a generator lacks
constexpr float RailReach = 12;                   // metres from the road's middle to the back of its rail
constexpr float CarReach = 30;                    // metres from the road that a car may get before it is put back
constexpr float FurthestBelow = 4.5f;  // metres from the road, whose banks are high; from there nobody watches it
constexpr float SmallestFoot = 0.3f;   // metres
constexpr float DeepestBed = 9;        // metres; what would have to be sunk further stands at the edge of a cliff

float RoadSideObjectGenerator::GetRandomFloat(float min, float max) {
    return static_cast<float>(GetRandomInt(static_cast<int>(min * 10000), static_cast<int>(max * 10000))) / 10000;
}

int RoadSideObjectGenerator::GetRandomInt(int min, int max) { return _random.Range(min, max); }

// A thing that was put there by hand would have a cactus growing through it.
static bool IsTaken(const Track& track, Vector3 at, float room) {
    constexpr float Filled = 0.6f;  // share of its footprint that a thing covers
    return std::ranges::any_of(track.ObjectsOnTrack, [&](const ObjectOnTrack* object) {
        if (!object || object->Data().ObjectSnapMode != ObjectSnapMode::SnapToGrid) return false;
        const Vector3 place = object->Owner().Position();
        return std::hypot(place.X - at.X, place.Z - at.Z) < object->Size * Filled + room;
    });
}

// Things that span the road have their legs just where boards and spectators stand.
static bool IsAtLeg(const Track& track, Vector3 at, float room) {
    constexpr float Span = 18, Thick = 0.25f;  // metres to each side, and share of its size along the road
    return std::ranges::any_of(track.ObjectsOnTrack, [&](const ObjectOnTrack* object) {
        if (!object || object->Data().ObjectSnapMode != ObjectSnapMode::SnapBySplineDistance) return false;
        const Vector3 way = at - object->Owner().Position();
        if (std::hypot(way.X, way.Z) > Span + room || !object->Owner().Get<SceneryPiece>()) return false;
        return std::abs(Dot(way, object->Owner().Rotation() * Vector3{0, 0, 1})) < object->Size * Thick + room;
    });
}

// On a slope, the lower side of its foot must still reach the ground.
static float FootingOf(const Ground& ground, Vector3 at, float radius) {
    float lowest = at.Y;
    for (const Vector2 way : {Vector2{1, 0}, {0, 1}, {-1, 0}, {0, -1}})
        lowest = std::min(lowest, ground.Surface(at.X + way.X * radius, at.Z + way.Y * radius));
    return lowest;
}

// Metres of rise for a metre along, over the width of a group of people.
static float SlopeAlong(const Ground& ground, Vector3 at, Vector3 along) {
    constexpr float Reach = 3;  // metres
    const float length = std::hypot(along.X, along.Z);
    const float x = along.X / length * Reach, z = along.Z / length * Reach;
    return (ground.Surface(at.X + x, at.Z + z) - ground.Surface(at.X - x, at.Z - z)) / (2 * Reach);
}

// Positive radii turn to the right.
bool RoadSideObjectGenerator::IsInsideBend(float radius, bool isRight) const {
    return radius != 0 && std::abs(radius) < InsideBends && (radius > 0) == isRight;
}

// A slip of the pen would place things without end, or some as large as the land.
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

void RoadSideObjectGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return;
    if (ObjectSources.empty())
        engine::Log(Name() + ": No objectsources. Will create spheres. (You may want to disable this generator)");
    KeepWithinBounds();
    // Nobody sees it then, and no car gets there.
    const bool isOnlyFelt = !track.TrackBuilder->IsSeen;
    if (isOnlyFelt && Clearance >= CarReach) return;

    SceneryBatch& batch = SceneryBatch::Of(track);
    const Ground& ground = Ground::Of(track);
    const float inset = RoadInset(track);
    const float water = GetProperty(track.Data.EnvironmentData, "waterLevel", -1e6f);
    for (const int side : {0, 1}) {
        _random = Random(static_cast<std::uint64_t>((side + VariesByTrack) * track.Data.RandomSeed()));
        const Spline line =
            center->Outline((side ? -1.0f : 1.0f) * (TrackOutlineSize - 2 * inset), TrackOutlineCentered);
        for (float along = 0; along < line.Length(); along += GetRandomFloat(LengthStepMin, LengthStepMax)) {
            Vector3 at = line.At(along / line.Length());
            const float turn = GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
            at.X += GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
            at.Z += GetRandomFloat(ShiftRadiusMin, ShiftRadiusMax);
            const int chosen = GetRandomInt(0, static_cast<int>(ObjectSources.size()));
            const std::string& model =
                ObjectSources.empty() ? PlainSphere : ObjectSources[static_cast<std::size_t>(chosen)];
            const RoadMap::Place road = ground.Road().At(at.X, at.Z);
            if (road.Distance < Clearance - inset || (isOnlyFelt && road.Distance >= CarReach)) continue;
            if (InsideBends > 0 && !IsInsideBend(center->FrameAt(along / line.Length()).Radius, side == 0)) continue;
            const SceneryModel& source = SceneryModel::Get(model, *track.TrackBuilder);
            if (isOnlyFelt && source.Solid <= 0) continue;
            const float scale = MapTo(turn, ShiftRadiusMin, ShiftRadiusMax, ScaleMin, ScaleMax);
            // Broad things would grow through the rail.
            if (!FacesRoad && road.Distance < RailReach - inset + source.Room * scale) continue;
            // Posts run on past everything; boards and spectators are long, and need all their room.
            if ((!FacesRoad || source.Room > 0) && IsTaken(track, at, FacesRoad ? source.Room : 0)) continue;
            if (FacesRoad && source.Room > 0 && IsAtLeg(track, at, source.Room)) continue;
            at.Y = ground.Surface(at.X, at.Z);
            if (FacesRoad && std::abs(at.Y - center->At(along / line.Length()).Y) > FurthestBelow) continue;
            if (at.Y < water + 0.4f || (!FacesRoad && ground.IsHollow(at.X, at.Z))) continue;
            if (!FacesRoad && ground.IsSteep(at.X, at.Z)) continue;
            const Quaternion rotation = FacesRoad ? Quaternion::LookRotation({road.Forward.X, 0, road.Forward.Z})
                                                  : Quaternion::Euler(0, turn * 977, 0);
            const Vector3 size{scale, scale, scale};
            at.Y = FootingOf(ground, at, std::max(source.Solid, SmallestFoot) * scale);
            if (OverlooksRails) {
                const SplineFrame frame = center->FrameAt(along / line.Length());
                at.Y = std::max(at.Y, (frame.Position + frame.Right * (side ? -RailReach : RailReach)).Y);
            }
            Matrix4 place = Matrix4::Transform(at, rotation, size);
            // Of a row of people, some would hover and others sink in.
            if (FacesRoad && !OverlooksRails && source.Legs.size() > 1)
                place.M[2].Y = SlopeAlong(ground, at, road.Forward) * scale;
            const float gap = source.GapBelow(place, ground);
            if (gap > DeepestBed) continue;
            place.M[3].Y -= gap;
            batch.Add(model, place, *track.TrackBuilder, road.Distance < CarReach);
        }
    }
}

static RegisterComponent<RoadSideObjectGenerator> registered("RoadSideObjectGenerator");

}  // namespace vexa
