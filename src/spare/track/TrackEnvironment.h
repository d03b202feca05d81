#pragma once

#include <map>
#include <string>
#include <vector>

#include "gamedata/tracks/GridGraph.h"
#include "gamedata/tracks/TrackData.h"
#include "track/build/GeneratorBase.h"
#include "track/build/TrackBlock.h"

namespace vexa {

// One kind of surroundings for tracks. A track's record names it by its TypeId.
class TrackEnvironment : public Component {
public:
    std::string TypeId;
    EnvironmentData Data;

    void Initialize(const Track& track);  // takes over what the track's record says

    static void Describe(auto& type) { type.Field("TypeId", &TrackEnvironment::TypeId); }
};

// Makes a track's surroundings. Has an example of each kind, and copies the one that the track's record names.
class EnvironmentGenerator : public GeneratorBase {
public:
    std::vector<Ref<TrackEnvironment>> TrackEnvironmentSources;
    std::shared_ptr<GridGraph> EditorGrid;  // to be set by a track editor; null in races

    // Does nothing while the track is built: the surroundings are made later, by `CreateTrackEnvironment`.
    void Execute(Track&) override {}
    void CreateTrackEnvironment(Track& track);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("TrackEnvironmentSources", &EnvironmentGenerator::TrackEnvironmentSources);
    }

private:
    void PrepareForEditor(Track& track, Object& surroundings) const;
};

}  // namespace vexa
