#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/scenery/ObjectOnTrack.h"

namespace vexa {

class GoalCheckPoint;

// Places the record's objects, the line with its start slots among them, and the checkpoints.
class TrackObjectGenerator : public GeneratorBase {
public:
    std::vector<Ref<ObjectOnTrack>> ObjectOnTrackSources;  // none: all that stand in the theme
    Ref<ObjectOnTrack> UnknownObjectSource;                // stands in for types that the theme lacks

    void OnStart() override { CollectSources(); }
    void Execute(Track& track) override;
    void Clear(Track& track) override;
    ObjectOnTrack* InstantiateObjectById(const std::string& typeId);
    ObjectOnTrack* GetObjectSourceByTypeId(const std::string& typeId) const;
    void UpdateGoalAndCheckpoints(Track& track, GoalCheckPoint* goal);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("ObjectOnTrackSources", &TrackObjectGenerator::ObjectOnTrackSources);
        type.Field("UnknownObjectSource", &TrackObjectGenerator::UnknownObjectSource);
    }

private:
    void CollectSources();
    void PrepareForMode(ObjectOnTrack& object) const;
};

}  // namespace vexa
