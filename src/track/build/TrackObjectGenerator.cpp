#include "track/build/TrackObjectGenerator.h"

#include <algorithm>
#include <cmath>

#include "core/widgets/ScreenDebugMessages.h"
#include "engine/base/Random.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/build/TrackCheck.h"

namespace vexa {

namespace {

constexpr float WaitingLength = 40;  // metres of road before the start line: there the cars wait for the start
constexpr float PickRadius = 14;     // metres: the sphere by which the editor takes hold of an object

}  // namespace

void TrackObjectGenerator::Clear(Track& track) {
    // The goal is the line where laps begin and end. At this step of the build, only a hand-made track has one.
    const bool isHandMade = track.Goal;
    if (!isHandMade) track.StartPositions.clear();
    for (ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) object->Owner().Destroy();
    track.ObjectsOnTrack.clear();
}

// The builder stands for the track's theme, and has one object of each type below it. Tracks get copies of them.
void TrackObjectGenerator::CollectSources() {
    if (!ObjectOnTrackSources.empty() || !Builder()) return;
    for (ObjectOnTrack* source : Builder()->Owner().GetAllInChildren<ObjectOnTrack>(InactiveToo))
        ObjectOnTrackSources.push_back(source);
}

void TrackObjectGenerator::Execute(Track& track) {
    CollectSources();
    Clear(track);
    GoalCheckPoint* goal = nullptr;
    for (ObjectOnTrackData& data : track.Data.TrackObjects) {
        if (data.TypeId == "goal") data.TypeId = ObjectOnTrackData::Goal;  // the type's old name
        ObjectOnTrack* object = InstantiateObjectById(data.TypeId);
        if (!object) continue;
        Parent(track, *object);
        object->SetData(data);
        // Only in a race do things fall or get pushed.
        if (CreateFor != ObjectMode::Play)
            for (Body* body : object->Owner().GetAllInChildren<Body>(InactiveToo)) body->Owner().Remove(*body);
        if (data.IsGoal()) {
            track.AddStartPositions(object->Owner());
            goal = object->Owner().GetInChildren<GoalCheckPoint>(InactiveToo);
        }
        object->AlignToTrack(track);
        track.ObjectsOnTrack.push_back(object);
    }
    UpdateGoalAndCheckpoints(track, goal);
    for (ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) PrepareForMode(*object);
}

void TrackObjectGenerator::PrepareForMode(ObjectOnTrack& object) const {
    if (CreateFor == ObjectMode::Preview) return;  // nothing meets its colliders
    for (Collider* collider : object.Owner().GetAllInChildren<Collider>(InactiveToo))
        collider->SetEnabled(CreateFor == ObjectMode::Play);
    if (CreateFor != ObjectMode::Edit) return;
    auto& sphere = object.Owner().Add<SphereCollider>();
    sphere.Radius = PickRadius;
    sphere.SetTrigger(true);
    sphere.Rebuild();
}

ObjectOnTrack* TrackObjectGenerator::GetObjectSourceByTypeId(const std::string& typeId) const {
    for (ObjectOnTrack* source : ObjectOnTrackSources)
        if (source && source->TypeId() == typeId) return source;
    LogWarning("Unknown object " + typeId);
    ScreenDebugMessages::Log("Unknown object " + typeId, "general");
    return UnknownObjectSource;
}

ObjectOnTrack* TrackObjectGenerator::InstantiateObjectById(const std::string& typeId) {
    ObjectOnTrack* source = GetObjectSourceByTypeId(typeId);
    if (!source) return nullptr;
    auto* object = Clone(source->Owner())->Get<ObjectOnTrack>();
    // The copy still has the id of its source, so it gets a new one. If the object stands in a track's record, SetData
    // then gives it the id from the record.
    object->_objectData.InstanceId = NewGuid();
    object->Owner().SetActive(true);
    return object;
}

// Each segment gets a checkpoint, except for the first segment: there the game's own tracks have their start line.
// Where two checkpoints would be farther apart than CheckpointGap, more checkpoints are put between them.
std::vector<float> TrackObjectGenerator::PlacesOfCheckpoints(const Track& track, float line) const {
    const Spline& center = *track.CenterLine();
    const std::size_t count = track.Data.TrackSegmentDatas.size();
    const bool isSpline = IsSplineTrack(track.Data);
    const auto placeOf = [&](std::size_t segment) {
        if (segment >= count) return 1.0f;  // the road's end
        const float start = center.StartOf(segment);
        if (isSpline) return start;
        return (start + center.StartOf(segment + 1)) / 2;  // on the grid: the middle of its cell
    };
    std::vector<float> places;
    for (std::size_t i = 1; i < count; ++i) {
        const float from = placeOf(i), to = placeOf(i + 1);
        const float metres = (to - from) * center.Length();
        const int parts = CheckpointGap > 0 ? std::max(1, static_cast<int>(std::ceil(metres / CheckpointGap))) : 1;
        for (int part = 0; part < parts; ++part)
            places.push_back(Lerp(from, to, static_cast<float>(part) / static_cast<float>(parts)));
    }
    // No checkpoint may stand where the cars wait for the start.
    const float waiting = WaitingLength / center.Length();
    std::erase_if(places, [&](float place) {
        float toLine = line - place;
        if (track.Closed() && place > line) toLine += 1;  // a car past the line drives round to the line
        return toLine >= 0 && toLine < waiting;
    });
    // A lap begins at the line, so the first checkpoint is the next one past the line.
    if (track.Closed())
        std::ranges::rotate(places, std::ranges::find_if(places, [&](float place) { return place > line; }));
    return places;
}

// How many metres above or below this place the road passes once more; a huge number when it doesn't. `place` is a
// fraction of the road.
static float HeightToCrossing(const Spline& center, float place) {
    constexpr float Reach = 20, LeastHeight = 3, Step = 10;  // metres
    constexpr float ShortestLoop = 50;  // metres of road that it takes to come back above or below a place
    const Vector3 at = center.At(place);
    float height = 1e9f;
    for (float along = 0; along < center.Length();) {
        const Vector3 way = center.At(along / center.Length()) - at;
        const float away = Length(Vector2{way.X, way.Z});
        const float alongRoad = std::abs(along - place * center.Length());
        const bool isTooNear = std::min(alongRoad, center.Length() - alongRoad) < ShortestLoop;
        if (away < Reach && std::abs(way.Y) > LeastHeight && !isTooNear) height = std::min(height, std::abs(way.Y));
        // Skips the metres that the road needs at least to come within reach.
        along += Step * std::max(1.0f, std::floor((away - Reach) / Step));
    }
    return height;
}

// A checkpoint is high, so that a leaping car passes through it, too. Under a bridge its top is cut off, or it would
// reach the cars on the bridge. A checkpoint on the bridge is cut off in the same way, though it needn't be.
static void AddCheckpoint(GoalCheckPoint& goal, const SplineFrame& frame, float heightToCrossing) {
    constexpr float LowBridge = 11, HighBridge = 21;  // metres
    if (heightToCrossing < LowBridge) return;         // no room for a checkpoint
    const LapCheckPoint* added =
        goal.AddCheckPointAt(frame.Position, Quaternion::LookRotation({frame.Forward.X, 0, frame.Forward.Z}));
    auto* box = added ? added->Owner().Get<BoxCollider>() : nullptr;
    const bool hasRoom = heightToCrossing > HighBridge;
    if (!box || hasRoom) return;
    constexpr float CutOff = HighBridge - LowBridge;  // metres from the checkpoint's top
    box->Size.Y -= CutOff;
    box->Center.Y -= CutOff / 2;
    box->Rebuild();
}

void TrackObjectGenerator::UpdateGoalAndCheckpoints(Track& track, GoalCheckPoint* goal) {
    if (!goal && track.Goal) return;  // a hand-made track brings its own
    if (!goal) return LogError("No goal on track");
    goal->ClearCheckPoints();
    track.Goal = goal;
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0 || CreateFor == ObjectMode::Edit) return;
    const float line = center->Nearest(goal->Owner().Position()).Fraction;
    for (const float place : PlacesOfCheckpoints(track, line)) {
        const SplineFrame frame = center->FrameAt(place);
        AddCheckpoint(*goal, frame, HeightToCrossing(*center, place));
    }
}

static RegisterComponent<TrackObjectGenerator> registered("TrackObjectGenerator");

}  // namespace vexa
