#pragma once

#include <functional>
#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/Track.h"
#include "track/road/RoadLoft.h"

namespace vexa {

// Lays the road along the track path wherever its blocks are dynamic: static ones bring a piece of road of their own.
// Each unbroken run of dynamic blocks gets one loft, a mesh that follows the path.
class TrackLoftGenerator : public GeneratorBase {
public:
    struct SegmentGroup {
        std::string Key;
        std::vector<TrackBlock*> segments;
    };

    std::vector<Ref<RoadLoft>> LoftSources;  // only the first is used
    float OffsetY = 0.05f;                   // metres that the road lies above its path
    std::vector<Ref<RoadLoft>> CreatedLofts;

    void Execute(Track& track) override;
    // Groups neighbouring blocks with the same key; blocks with the key "none" are left out.
    static std::vector<SegmentGroup> GroupSegments(const std::function<std::string(const TrackBlock&)>& getGroupKey,
                                                   const std::vector<Ref<TrackBlock>>& blocks);
    // Adds a copy of the loft for one stretch of the track's path. Its start and length are fractions of the whole
    // path, and so are the start and end of each bridge.
    static RoadLoft& LoftRoad(Track& track, const RoadLoft& source, float start, float length,
                              std::vector<Vector2> bridges, float offsetY = 0.05f);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("LoftSources", &TrackLoftGenerator::LoftSources);
        type.Field("OffsetY", &TrackLoftGenerator::OffsetY);
    }
};

}  // namespace vexa
