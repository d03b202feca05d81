/*
 * Turns the object records of a track into live objects by cloning the theme's sources, then lays
 * the goal's checkpoints along the road. Execute first clears what an earlier run left. It then
 * clones, fills and aligns the objects one by one, and only after that places the checkpoints and
 * sets the colliders for the mode in CreateFor. The results are left on the Track: its start
 * positions, its objects and its goal.
 */
#include "track/scenery/TrackObjectGenerator.h"

#include <cmath>

#include "engine/base/Random.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/records/TrackCheck.h"
#include "track/rules/GoalCheckPoint.h"

namespace vexa {

namespace {

constexpr float PickRadius = 14;  // of the sphere by which the editor takes hold of an object

// Slots must be numbered from 1 without a gap: with Position1, Position2 and Position4, only the
// first two are found.
void CollectStartPositions(Track& track, const Object& object) {
    for (int number = 1;; ++number) {
        Object* slot = object.Find("StartPositions/Position" + std::to_string(number));
        if (!slot) return;
        track.StartPositions.push_back(slot);
    }
}

}  // namespace

void TrackObjectGenerator::Clear(Track& track) {
    track.StartPositions.clear();
    for (ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) object->Owner().Destroy();
    track.ObjectsOnTrack.clear();
}

void TrackObjectGenerator::CollectSources() {
    // A list that is already filled is kept, so calls from both OnStart and Execute don't add the
    // sources twice.
    if (!ObjectOnTrackSources.empty() || !Builder()) return;
    for (ObjectOnTrack* source : Builder()->Owner().GetAllInChildren<ObjectOnTrack>(true))
        ObjectOnTrackSources.push_back(source);
}

void TrackObjectGenerator::Execute(Track& track) {
    CollectSources();
    Clear(track);
    GoalCheckPoint* goal = nullptr;
    for (ObjectOnTrackData& data : track.Data.TrackObjects) {
        // `data` is a reference, so the track's own record gets the changed id too, and the later
        // test needs only one name.
        if (data.TypeId == "goal") data.TypeId = "goal_object";
        ObjectOnTrack* object = InstantiateObjectById(data.TypeId);
        if (!object) continue;
        Parent(track, *object);
        object->SetData(data);
        if (CreateFor != ObjectMode::Play)
            for (Body* body : object->Owner().GetAllInChildren<Body>(true)) body->Owner().Remove(*body);
        if (data.TypeId == "goal_object") {
            CollectStartPositions(track, object->Owner());
            goal = object->Owner().GetInChildren<GoalCheckPoint>(true);
        }
        object->AlignToTrack(track);
        track.ObjectsOnTrack.push_back(object);
    }
    UpdateGoalAndCheckpoints(track, goal);
    for (ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object) PrepareForMode(*object);
}

// Play switches on even colliders that were off in the source, and Preview leaves them as they
// were cloned.
void TrackObjectGenerator::PrepareForMode(ObjectOnTrack& object) const {
    if (CreateFor == ObjectMode::Preview) return;
    for (Collider* collider : object.Owner().GetAllInChildren<Collider>(true))
        collider->SetEnabled(CreateFor == ObjectMode::Play);
    if (CreateFor != ObjectMode::Edit) return;
    // Added after the loop, which would otherwise switch this sphere off along with the object's
    // own colliders.
    auto& sphere = object.Owner().Add<SphereCollider>();
    sphere.Radius = PickRadius;
    sphere.SetTrigger(true);
    sphere.Rebuild();
}

// The first source with the id wins. The fallback may be null: then InstantiateObjectById returns
// null too, and Execute skips the record.
ObjectOnTrack* TrackObjectGenerator::GetObjectSourceByTypeId(const std::string& typeId) const {
    for (ObjectOnTrack* source : ObjectOnTrackSources)
        if (source && source->TypeId() == typeId) return source;
    LogWarning("Unknown object " + typeId);
    return UnknownObjectSource;
}

ObjectOnTrack* TrackObjectGenerator::InstantiateObjectById(const std::string& typeId) {
    ObjectOnTrack* source = GetObjectSourceByTypeId(typeId);
    if (!source) return nullptr;
    auto* object = Clone(source->Owner())->Get<ObjectOnTrack>();
    object->_objectData.InstanceId = NewGuid();
    object->Owner().SetActive(true);
    return object;
}

// Needs a centre line and a CheckpointGap above 0. Both ends of the stretch are left out, since
// the caller has already placed a checkpoint at this segment and does so at the next one in its
// turn.
void TrackObjectGenerator::AddCheckpointsWithin(const Track& track, std::size_t segment, GoalCheckPoint& goal) const {
    const auto& segments = track.Data.TrackSegmentDatas;
    const Spline& center = *track.CenterLine();
    const auto fractionOf = [&](std::size_t i) { return center.Nearest(segments[i].GridPosition).Fraction; };
    const float from = fractionOf(segment), to = segment + 1 < segments.size() ? fractionOf(segment + 1) : 1;
    // Rounding up keeps the spacing within CheckpointGap. With a gap of 50 and a stretch of 120
    // metres, 2.4 becomes 3 parts, so two checkpoints are added, 40 metres apart. A stretch no
    // longer than the gap gets none.
    const int parts = static_cast<int>(std::ceil((to - from) * center.Length() / CheckpointGap));
    for (int part = 1; part < parts; ++part) {
        const float share = static_cast<float>(part) / static_cast<float>(parts);
        const SplineFrame frame = center.FrameAt(Lerp(from, to, share));
        goal.AddCheckPointAt(frame.Position, Quaternion::LookRotation({frame.Forward.X, 0, frame.Forward.Z}));
    }
}

void TrackObjectGenerator::UpdateGoalAndCheckpoints(Track& track, GoalCheckPoint* goal) {
    if (!goal) return LogError("No goal on track");
    // Without this, another call for the same goal would add a second set to the first.
    goal->ClearCheckPoints();
    const auto& segments = track.Data.TrackSegmentDatas;
    const Spline* center = track.CenterLine();
    const bool isSpline = IsSplineTrack(track.Data);
    // Segment 0 gets no checkpoint here, and neither does the stretch between it and segment 1.
    for (std::size_t i = 1; i < segments.size(); ++i) {
        const TrackSegment& segment = segments[i];
        Vector3 along;
        if (isSpline && center)
            along = center->FrameAt(center->StartOf(i)).Forward;
        else if (segment.StartKnot && segment.EndKnot)
            along = segment.EndKnot->Position - segment.StartKnot->Position;
        // The height is dropped so that checkpoints stand upright on ramps: a direction of (10, 4,
        // 0) becomes (10, 0, 0).
        goal->AddCheckPointAt(segment.GridPosition, Quaternion::LookRotation({along.X, 0, along.Z}));
        if (CheckpointGap > 0 && center) AddCheckpointsWithin(track, i, *goal);
    }
    track.Goal = goal;
}

static RegisterComponent<TrackObjectGenerator> registered("TrackObjectGenerator");

}  // namespace vexa
