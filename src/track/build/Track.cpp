/*
 * Keeps a track's data and builds the track's objects from them. Changes to the data lead to
 * TrackDataChanged, which runs Build to its end at once: the old result is cleared, a new root and
 * event manager are made, the TrackBuilder fills the root, and listeners below it are initialized.
 * References to built things, such as blocks, goal and start positions, therefore hold only until
 * the next build. Navigation meshes are registered apart from this and are taken back when the
 * track is destroyed.
 */
#include "track/build/Track.h"

#include <stdexcept>

#include "engine/shapes/NavMesh.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/ITrackInitialize.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/RoadWidth.h"
#include "track/build/TrackBlock.h"
#include "track/build/TrackBuilder.h"
#include "track/build/TrackCheck.h"

namespace vexa {

Track& Track::CreateEmpty(TrackData data, vexa::TrackBuilder& builder) {
    Object& object = Object::Create("Track " + data.Id);
    Track& track = object.Add<Track>();
    track.TrackBuilder = &builder;
    track.Data = std::move(data);
    return track;
}

// A track that was modelled by hand may have no path, but it has a goal.
bool Track::IsBuilt() const { return TrackPath || Goal; }

// Returns null, and destroys the new object, if the build left neither a path nor a goal.
Track* Track::CreateTrack(TrackData data, vexa::TrackBuilder& builder) {
    Track& track = CreateEmpty(std::move(data), builder);
    track.TrackDataChanged();
    if (track.IsBuilt()) return &track;
    track.Owner().Destroy();
    return nullptr;
}

void Track::LoadTrackData(TrackData data) {
    Data = std::move(data);
    TrackDataChanged();
}

void Track::ClearBuilt() {
    // RootObject and the blocks below it are destroyed only at the end of the frame. Until then the blocks are hidden.
    SetBlocksActive(false);
    TrackBlocks.clear();
    // The old manager hangs below the root and so lives until the end of the frame; it is emptied
    // now.
    if (EventManager) EventManager->RemoveAll();
    if (RootObject) RootObject->Destroy();
    ObjectsOnTrack.clear();
    StartPositions.clear();
    Goal = nullptr;
    SideRoads.clear();
    RoadMeshes.clear();
    TrackPath = nullptr;
}

void Track::TrackDataChanged() { Build().RunAtOnce(); }

Routine Track::Build() {
    ClearBuilt();
    Object& root = Object::Create("Root", &Owner());
    RootObject = &root;
    EventManager = &Object::Create("EventManager", &root).Add<vexa::EventManager>();
    if (!TrackBuilder) {
        LogError(Name() + ": no theme to build with");
        co_return;
    }
    // Stopping here leaves an empty root and no path or goal, so IsBuilt is false.
    if (!CheckTrackData(Data, TrackBuilder->Mode())) co_return;
    // A width of 20 becomes 14 and one of 6 becomes 9. It is set before the theme builds, because
    // RoadInset reads it.
    RoadWidth = std::clamp(GetProperty(Data, "roadWidth", UsualRoadWidth), NarrowestRoad, UsualRoadWidth);
    try {
        co_await TrackBuilder->BuildTrack(*this);
    } catch (const std::exception& failure) {
        LogError(Name() + ": building stopped: " + failure.what());
        co_return;
    }
    // Comes last, so that listeners find the goal, path and event manager in place. A build that
    // stopped early does not get here.
    for (Component* component : root.GetAllInChildren<Component>())
        if (auto* listener = dynamic_cast<ITrackInitialize*>(component)) listener->Initialize(*this);
}

void Track::AddObject(ObjectOnTrackData object, std::size_t index) {
    for (const ObjectOnTrackData& other : Data.TrackObjects)
        if (other.InstanceId == object.InstanceId) throw std::invalid_argument("Object already inserted");
    auto& objects = Data.TrackObjects;
    // An index past the end appends: 10 in a list of 3 inserts at 3.
    objects.insert(objects.begin() + static_cast<std::ptrdiff_t>(std::min(index, objects.size())), std::move(object));
    TrackDataChanged();
}

void Track::RemoveObject(const ObjectOnTrackData& object) {
    const std::string id = object.InstanceId;  // a copy, since `object` may itself lie in the list that changes here
    if (!std::erase_if(Data.TrackObjects, [&](const auto& other) { return other.InstanceId == id; }))
        throw std::invalid_argument("Object not inserted");
    TrackDataChanged();
}

ObjectOnTrack& Track::GetObjectOnTrackById(std::string_view instanceId) {
    for (ObjectOnTrack* object : ObjectsOnTrack)
        if (object && object->Data().InstanceId == instanceId) return *object;
    throw std::invalid_argument("Object with instance id " + std::string(instanceId) + " not found");
}

// The error texts of the next two functions must not change, so the misspelt "wih" stays.
void Track::AddTrackSegments(const std::vector<TrackSegment>& segments, bool rebuildTrack) {
    for (const TrackSegment& segment : segments) {
        // Since each segment is added before the next is checked, an id that occurs twice within
        // `segments` is caught too.
        if (GetTrackSegmentById(segment.Id))
            throw std::invalid_argument("TrackSegment wih id " + segment.Id + " already exists");
        Data.TrackSegmentDatas.push_back(segment);
    }
    if (rebuildTrack) TrackDataChanged();
}

void Track::RemoveTrackSegments(const std::vector<TrackSegment>& segments, bool rebuildTrack) {
    std::vector<std::string> ids;  // copies, since `segments` may be the very list that changes here
    for (const TrackSegment& segment : segments) ids.push_back(segment.Id);
    for (const std::string& id : ids)
        if (!std::erase_if(Data.TrackSegmentDatas, [&](const TrackSegment& other) { return other.Id == id; }))
            throw std::invalid_argument("TrackSegment wih id " + id + " not found");
    if (rebuildTrack) TrackDataChanged();
}

// The pointer leads into the data's own list, so adding or removing segments can make it invalid.
TrackSegment* Track::GetTrackSegmentById(std::string_view id) {
    const auto found = std::ranges::find(Data.TrackSegmentDatas, id, &TrackSegment::Id);
    return found == Data.TrackSegmentDatas.end() ? nullptr : &*found;
}

const std::vector<Ref<LapCheckPoint>>& Track::Checkpoints() const {
    // Gives the returned reference something lasting to refer to when there is no goal.
    static const std::vector<Ref<LapCheckPoint>> none;
    return Goal ? Goal->CheckPoints : none;
}

const Spline* Track::CenterLine() const {
    return TrackPath && !TrackPath->Splines.empty() ? &TrackPath->Splines.front() : nullptr;
}

void Track::AddStartPositions(const Object& object) {
    // Numbers start at 1 and the search ends at the first gap: with Position1, Position2 and
    // Position4, two slots are added.
    for (int number = 1;; ++number) {
        Object* slot = object.Find("StartPositions/Position" + std::to_string(number));
        if (!slot) return;
        StartPositions.push_back(slot);
    }
}

void Track::SetNavMesh(std::shared_ptr<const NavMesh> mesh) {
    // The old mesh must be taken out of NavMesh's register before its pointer is replaced, or
    // nothing here could remove it later.
    ClearNavMeshes();
    NavMeshData = std::move(mesh);
    NavMesh::Add(NavMeshData);
}

void Track::ClearNavMeshes() {
    if (NavMeshData) NavMesh::Remove(NavMeshData);
    NavMeshData.reset();
}

void Track::SetBlocksActive(bool active) {
    for (TrackBlock* block : TrackBlocks)
        if (block) block->Owner().SetActive(active);
}

void Track::OnEnabled() { SetBlocksActive(true); }
void Track::OnDisabled() { SetBlocksActive(false); }

void Track::OnDestroyed() {
    ClearNavMeshes();
    // The blocks that Build makes are destroyed with the track. A block from a TrackBlockPool may lie elsewhere in the
    // scene and stay there, so it is hidden.
    SetBlocksActive(false);
    TrackBlocks.clear();
}

}  // namespace vexa
