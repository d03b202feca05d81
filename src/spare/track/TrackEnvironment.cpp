#include "spare/track/TrackEnvironment.h"

#include "track/build/Track.h"

namespace vexa {

void TrackEnvironment::Initialize(const Track& track) { Data = track.Data.EnvironmentData; }

void EnvironmentGenerator::CreateTrackEnvironment(Track& track) {
    const std::string& wanted = track.Data.EnvironmentData.TrackEnvironmentTypeId;
    for (TrackEnvironment* source : TrackEnvironmentSources) {
        if (!source || source->TypeId != wanted) continue;
        Object& copy = *Clone(source->Owner(), track.RootObject);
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
