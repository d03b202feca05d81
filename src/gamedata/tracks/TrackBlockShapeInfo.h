#pragma once

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"

namespace vexa {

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

}  // namespace vexa
