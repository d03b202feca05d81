#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/ObjectOnTrack.h"

namespace vexa {

class GoalCheckPoint;

// Places the objects that the track's record lists, such as the start line with its slots. The record lists no
// checkpoints: the generator puts them along the road by itself.
class TrackObjectGenerator : public GeneratorBase {
public:
    std::vector<Ref<ObjectOnTrack>> ObjectOnTrackSources;  // when empty, all objects of the theme
    Ref<ObjectOnTrack> UnknownObjectSource;                // stands in for types that the theme lacks
    // The most metres from one checkpoint to the next, so that nobody drives the wrong way for long. With 0, there is
    // only one checkpoint for each segment.
    float CheckpointGap = 0;

    void OnStart() override { CollectSources(); }
    void Execute(Track& track) override;
    void Clear(Track& track) override;
    ObjectOnTrack* InstantiateObjectById(const std::string& typeId);
    ObjectOnTrack* GetObjectSourceByTypeId(const std::string& typeId) const;
    // Makes `goal` the line where laps begin, and gives it the checkpoints. `goal` is null when the record lists no
    // goal. Only a hand-made track may lack one there: it keeps the goal and the checkpoints that it already has.
    void UpdateGoalAndCheckpoints(Track& track, GoalCheckPoint* goal);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("ObjectOnTrackSources", &TrackObjectGenerator::ObjectOnTrackSources);
        type.Field("UnknownObjectSource", &TrackObjectGenerator::UnknownObjectSource);
        type.Field("CheckpointGap", &TrackObjectGenerator::CheckpointGap);
    }

private:
    void CollectSources();
    // Returns where the checkpoints stand, in driving order. `line` is the place of the goal. All places are fractions
    // of the road's length.
    std::vector<float> PlacesOfCheckpoints(const Track& track, float line) const;
    // Sets up the object's colliders for a race or for the editor. GeneratorBase::CreateFor tells what the track is
    // built for.
    void PrepareForMode(ObjectOnTrack& object) const;
};

}  // namespace vexa
