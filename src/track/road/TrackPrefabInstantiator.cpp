#include "track/road/TrackPrefabInstantiator.h"

#include <cctype>

#include "engine/base/Files.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/SetFogColor.h"

namespace vexa {

// In this file, `prefab` is the object that Execute makes from the track's template. Below it stand the start slots,
// the checkpoints, the fences and the side roads.

namespace {

bool IsCheckpoint(const Object& object) {
    std::string name = object.Name;
    for (char& letter : name) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return name.starts_with("checkpoint");
}

template <class Visit>
void ForEach(Object& object, const Visit& visit) {
    visit(object);
    for (Object* child : object.Children()) ForEach(*child, visit);
}

// Puts the fences on the layer of walls: cars are stopped by them, but wheels don't roll on them.
void MakeWalls(Object& prefab) {
    ForEach(prefab, [](Object& object) {
        const bool isFence = object.Get<MeshCollider>() && object.Name.find("_Fence") != std::string::npos;
        if (isFence) object.SetLayer(Physics::Layer("LevelObjectCollider"));
    });
}

void ShowFirstHaze(const Object& prefab) {
    for (SetFogColor* haze : prefab.GetAllInChildren<SetFogColor>(InactiveToo))
        if (haze->IsDefault) return haze->Execute();  // the one that the track starts with
}

// Rivals drive from checkpoint to checkpoint when a track has no other path for them, and without any checkpoint they
// don't start. The dummies all stand at the template's origin: rivals start, but don't find their way round the track.
void AddDummyCheckpoints(Object& prefab) {
    for (int number = 1; number <= 3; ++number)
        Object::Create("Dummy Checkpoint " + std::to_string(number), &prefab).Add<LapCheckPoint>();
}

}  // namespace

std::string TrackPrefabManager::GetTrackPrefab(const std::string& name) {
    const std::string source = "trackprefabs/" + name;
    if (Files::IsSafeName(name) && TemplateExists(source)) return source;
    LogError("There is no track template " + name);
    return {};
}

void TrackPrefabInstantiator::Execute(Track& track) {
    const TrackData& record = track.Data;
    // So far, tracks name their template only in PrefabId: TrackPrefab.Name isn't stored, and nothing sets it.
    const std::string name = record.TrackPrefab.Name.empty() ? record.PrefabId() : record.TrackPrefab.Name;
    if (name.empty()) return LogError("No 'trackprefabname' property in track data");
    const std::string source = TrackPrefabManager::GetTrackPrefab(name);
    Object* prefab = source.empty() ? nullptr : Instantiate(source, track.RootObject);
    if (!prefab) return;

    track.Goal = prefab->GetInChildren<GoalCheckPoint>(InactiveToo);
    if (!track.Goal) return LogError("No goal object in " + name);
    track.AddStartPositions(*track.Goal->Owner().Parent());  // the start slots stand beside the goal
    if (track.StartPositions.empty()) LogError("No start points found");

    CollectCheckpoints(track, *prefab);
    LayRoads(track, *prefab);
    MakeWalls(*prefab);
    ShowFirstHaze(*prefab);
}

// Tells the goal which checkpoints a car must pass in a lap.
void TrackPrefabInstantiator::CollectCheckpoints(Track& track, Object& prefab) {
    std::vector<Object*> found;
    ForEach(prefab, [&](Object& object) {
        if (IsCheckpoint(object)) found.push_back(&object);
    });
    if (found.empty()) {
        LogError("No checkpoint placeholders found. Add objects with 'checkpoint' in their name under " + prefab.Name);
        // The dummies aren't added to `found`. So the goal never hears of them, and a lap counts without them.
        AddDummyCheckpoints(prefab);
    }
    track.Goal->CheckPoints.clear();
    for (Object* object : found) {
        LapCheckPoint* checkpoint = object->Get<LapCheckPoint>();
        if (!checkpoint) {
            LogError("No LapCheckPoint-component on " + object->Name);
            continue;
        }
        const Collider* volume = object->Get<Collider>();
        const bool noticesCars = volume && volume->Enabled();
        if (noticesCars) track.Goal->AddCheckPointAt(*checkpoint);
    }
}

// Builds the side roads that the template has. The track's main road is built elsewhere.
void TrackPrefabInstantiator::LayRoads(Track& track, Object& prefab) const {
    for (RoadLoft* loft : prefab.GetAllInChildren<RoadLoft>(InactiveToo)) {
        const SplineShape* shape = loft->Owner().Get<SplineShape>();
        if (!shape || shape->Splines.empty()) {
            LogError(loft->Name() + " has no path");
            continue;
        }
        // A road without layers, which are its surface, kerbs and barriers, takes those of LoftSource.
        if (loft->Layers.empty() && LoftSource) {
            loft->Layers = LoftSource->Layers;
            loft->Wear = LoftSource->Wear;
        }
        loft->Build(*track.TrackBuilder);
        if (loft->GroundMesh()) track.RoadMeshes.push_back(loft->GroundMesh());
        track.SideRoads.push_back({shape->Splines.front(), loft->Bridges});
        // The track's path has the middle of every road. A car far from all of them counts as off the road.
        if (track.TrackPath) track.TrackPath->Splines.push_back(shape->Splines.front());
    }
}

static RegisterComponent<TrackPrefabInstantiator> registered("TrackPrefabInstantiator");

}  // namespace vexa
