#include "spare/track/TrackEnvironment.h"

#include "spare/track/TrackHackLoader.h"
#include "track/build/Track.h"

namespace vexa {

void TrackEnvironment::Initialize(const Track& track) { Data = track.Data.EnvironmentData; }

// In the track editor, the player may put objects on every node of the grid. The scenery that stands around a race
// track would be in his way, so it is removed.
void EnvironmentGenerator::PrepareForEditor(Track& track, Object& surroundings) const {
    track.TrackGrid = EditorGrid;
    for (GridNode& node : EditorGrid->Nodes) node.Walkable = true;
    if (auto* scenery = surroundings.Get<TrackHackLoader>()) {
        Log("Destroying TrackHackLoader in edit mode");
        surroundings.Remove(*scenery);
    }
}

void EnvironmentGenerator::CreateTrackEnvironment(Track& track) {
    const std::string& wanted = track.Data.EnvironmentData.TrackEnvironmentTypeId;
    for (TrackEnvironment* source : TrackEnvironmentSources) {
        if (!source || source->TypeId != wanted) continue;
        Object& copy = *Clone(source->Owner(), track.RootObject);
        if (CreateFor == ObjectMode::Edit && EditorGrid) PrepareForEditor(track, copy);
        copy.SetPlace({}, {});
        auto* made = copy.Get<TrackEnvironment>();
        made->Initialize(track);
        track.TrackEnvironment = made;
        return;
    }
    LogError(Name() + ": track environment source not found by typeid " + wanted);
}

static RegisterComponent<TrackEnvironment> registeredEnvironment("TrackEnvironment");
static RegisterComponent<EnvironmentGenerator> registeredGenerator("EnvironmentGenerator");

}  // namespace vexa
