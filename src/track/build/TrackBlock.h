#pragma once

#include <string>
#include <vector>

#include "core/values/DataProperty.h"
#include "engine/shapes/Spline.h"
#include "gamedata/tracks/TrackSegment.h"

namespace vexa {

// The piece of road that shows one segment.
class TrackBlock : public Component {
public:
    std::string BlockTypeId;
    std::shared_ptr<Knot> StartKnot, EndKnot;  // shared with the segment
    TrackSegment* SegmentData = nullptr;       // of the track's record, until that changes

    void Initialize(TrackSegment& segment) { SegmentData = &segment; }
};

// The shape of a block template, which segments are matched against.
class TrackBlockShapeInfo : public Component {
public:
    Ref<SplineShape> ShapePath;
    float AngleChange = 0;  // the turn in degrees, a multiple of 5; right is positive
    float EndElevation = 0, StartElevation = 0;
    float Elevation = 0;  // above 0 for raised blocks
    float EndTwist = 0, StartTwist = 0;

    static void Describe(auto& type) {
        type.Field("ShapePath", &TrackBlockShapeInfo::ShapePath);
        type.Field("AngleChange", &TrackBlockShapeInfo::AngleChange);
        type.Field("EndElevation", &TrackBlockShapeInfo::EndElevation);
        type.Field("StartElevation", &TrackBlockShapeInfo::StartElevation);
        type.Field("Elevation", &TrackBlockShapeInfo::Elevation);
        type.Field("EndTwist", &TrackBlockShapeInfo::EndTwist);
        type.Field("StartTwist", &TrackBlockShapeInfo::StartTwist);
    }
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

class DynamicTrackBlock : public TrackBlock {
public:
    SegmentDirections FromDirection = SegmentDirections::None;
    SegmentDirections ToDirection = SegmentDirections::None;
};

}  // namespace vexa
