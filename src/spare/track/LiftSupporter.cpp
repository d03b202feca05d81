#include "spare/track/LiftSupporter.h"

namespace vexa {

// Turns the pillars back by the slope of the road, so that they stand upright.
void LiftSupporter::OnInserted(Track&, TrackSegment&) {
    const float pitch = Owner().Rotation().EulerAngles().X;
    for (Object* pillar : Owner().Children()) {
        const Vector3 angles = pillar->LocalRotation().EulerAngles();
        pillar->SetLocalRotation(Quaternion::Euler(-pitch, angles.Y, angles.Z));
    }
}

static RegisterComponent<LiftSupporter> registered("LiftSupporter");

}  // namespace vexa
