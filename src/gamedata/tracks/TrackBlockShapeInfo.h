#pragma once

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"

namespace vexa {

// The shape of a block template. Each segment of a road is built from a block whose shape fits.
class TrackBlockShapeInfo : public Component {
public:
    Ref<SplineShape> ShapePath;
    float AngleChange = 0;                       // the turn in degrees, a multiple of 5; right is positive
    float EndElevation = 0, StartElevation = 0;  // metres
    float Elevation = 0;                         // metres at the highest point, which may lie between start and end
    float EndTwist = 0, StartTwist = 0;          // bank in degrees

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
