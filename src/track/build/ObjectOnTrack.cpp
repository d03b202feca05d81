#include "track/build/ObjectOnTrack.h"

#include "track/build/Track.h"

namespace vexa {

void ObjectOnTrack::AlignToTrack(const Track& track) {
    if (_objectData.ObjectSnapMode == ObjectSnapMode::SnapToGrid) {
        Owner().SetPlace(_objectData.Position, _objectData.Rotation);
    } else if (_objectData.ObjectSnapMode == ObjectSnapMode::SnapBySplineDistance) {
        const Spline* center = track.CenterLine();
        if (!center || center->Length() <= 0) return;
        const float distance = GetProperty(_objectData, "positionDistance", 0.0f);
        // `At` gives only the place. `Nearest` finds it again, and tells also in which direction the road goes there.
        const SplinePoint found = center->Nearest(center->At(distance / center->Length()));
        Owner().SetPlace(found.Position, Quaternion::LookRotation(found.Ahead - found.Position));
    }
}

static RegisterComponent<ObjectOnTrack> registered("ObjectOnTrack");

}  // namespace vexa
