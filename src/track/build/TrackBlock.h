#pragma once

#include <string>
#include <vector>

#include "core/values/DataProperty.h"
#include "gamedata/tracks/TrackBlockShapeInfo.h"
#include "gamedata/tracks/TrackSegment.h"

namespace vexa {

// The piece of road that shows one segment.
class TrackBlock : public Component {
public:
    std::string BlockTypeId;                   // unused: the segment names the block's type
    std::shared_ptr<Knot> StartKnot, EndKnot;  // shared with the segment
    // Points into the track's record; no longer valid when the record changes.
    TrackSegment* SegmentData = nullptr;

    void Initialize(TrackSegment& segment) { SegmentData = &segment; }
};

// A block template of a theme. A dynamic one bends with the track path; a static one is built as it stands.
class TrackBlockSource : public TrackBlock, public IHasDataProperties {
public:
    std::string TypeId;
    bool IsDynamic = false;
    std::vector<DataProperty> Properties;

    std::vector<DataProperty>& Data() override { return Properties; }
    virtual const std::string& Id() const { return TypeId; }
    TrackBlockShapeInfo* ShapeInfo() const { return Owner().Get<TrackBlockShapeInfo>(); }

    static void Describe(auto& type) {
        type.Field("TypeId", &TrackBlockSource::TypeId);
        type.Field("IsDynamic", &TrackBlockSource::IsDynamic);
        type.Field("Properties", &TrackBlockSource::Properties);
    }
};

// A block that was bent along the track's path.
class DynamicTrackBlock : public TrackBlock {
public:
    SegmentDirections FromDirection = SegmentDirections::None;
    SegmentDirections ToDirection = SegmentDirections::None;
};

}  // namespace vexa
