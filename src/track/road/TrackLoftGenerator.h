#pragma once

#include <functional>
#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Lays the road of a track. The track is a row of blocks, and each of them is static or dynamic. Static blocks bring
// their own piece of road. Dynamic ones bend with the track's path: each unbroken run of them gets a loft, which is a
// road mesh that follows the path.
class TrackLoftGenerator : public GeneratorBase {
public:
    struct SegmentGroup {
        std::string Key;  // of all its blocks: see GroupSegments
        std::vector<TrackBlock*> segments;
    };

    std::vector<Ref<RoadLoft>> LoftSources;   // what lofts are copied from; only the first is used
    float OffsetY = 0.05f;                    // metres that the road lies above its path
    std::vector<Ref<RoadLoft>> CreatedLofts;  // those of the track

    void Execute(Track& track) override;
    // Neighbouring blocks for which `getGroupKey` returns the same key are a group. A block with the key "none" is in
    // no group.
    static std::vector<SegmentGroup> GroupSegments(const std::function<std::string(const TrackBlock&)>& getGroupKey,
                                                   const std::vector<Ref<TrackBlock>>& blocks);
    // Adds a copy of `source` to the track, as the road of one stretch of the path. `start` and `length` are those of
    // the stretch, as fractions of the whole path. `bridges` has the start and the end of each bridge, also as
    // fractions.
    static RoadLoft& LoftRoad(Track& track, const RoadLoft& source, float start, float length,
                              std::vector<Vector2> bridges, float offsetY = 0.05f);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSources", &TrackLoftGenerator::LoftSources);
        type.Field("OffsetY", &TrackLoftGenerator::OffsetY);
    }
};

}  // namespace vexa
