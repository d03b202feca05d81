#pragma once

#include <string>

#include "track/build/GeneratorBase.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Builds the parts of a track that were modelled by hand, since the track's record can't describe them: the start
// slots, the checkpoints, fences, and roads beside the main one. They come from a template in content/trackprefabs.
class TrackPrefabInstantiator : public GeneratorBase {
public:
    Ref<RoadLoft> LoftSource;  // lends its surface and its kerbs to roads that have none of their own

    void Execute(Track& track) override;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSource", &TrackPrefabInstantiator::LoftSource);
    }

private:
    static void CollectCheckpoints(Track& track, Object& prefab);
    void LayRoads(Track& track, Object& prefab) const;
};

// Finds the templates of tracks that were modelled by hand.
class TrackPrefabManager {
public:
    // The path of the template with that name; empty, after a message, when there is none.
    static std::string GetTrackPrefab(const std::string& name);
};

}  // namespace vexa
