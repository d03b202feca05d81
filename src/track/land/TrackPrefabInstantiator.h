#pragma once

#include <string>

#include "track/build/GeneratorBase.h"

namespace vexa {

// Places a track that was modelled by hand: a template in content/trackprefabs with its line, start slots and
// checkpoints in it.
class TrackPrefabInstantiator : public GeneratorBase {
public:
    void Execute(Track& track) override;

private:
    static void CollectCheckpoints(Track& track, Object& copy);
};

// The templates of such tracks.
class TrackPrefabManager {
public:
    // The template's name; empty, after a message, when there is none.
    static std::string GetTrackPrefab(const std::string& name);
};

}  // namespace vexa
