#pragma once

#include <string>

#include "track/build/GeneratorBase.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Places the part of a track that was modelled by hand, as its record can't describe it: a template in
// content/trackprefabs with the start slots, the checkpoints and further roads.
class TrackPrefabInstantiator : public GeneratorBase {
public:
    Ref<RoadLoft> LoftSource;  // lends its layers to roads that have none of their own

    void Execute(Track& track) override;

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSource", &TrackPrefabInstantiator::LoftSource);
    }

private:
    static void CollectCheckpoints(Track& track, Object& copy);
    void LayRoads(Track& track, Object& copy) const;
};

// Finds the templates of tracks that were modelled by hand.
class TrackPrefabManager {
public:
    // The template's name; empty, after a message, when there is none.
    static std::string GetTrackPrefab(const std::string& name);
};

}  // namespace vexa
