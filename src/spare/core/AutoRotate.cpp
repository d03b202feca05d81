/*
 * Adds a small turn in each frame, scaled by the frame's duration so that the speed doesn't depend
 * on the frame rate.
 */
#include "spare/core/AutoRotate.h"

namespace vexa {

static const RegisterComponent<AutoRotate> registered("AutoRotate");

void AutoRotate::OnFrame() {
    const float seconds = Time::Delta();
    Owner().SetLocalRotation(Owner().LocalRotation() *
                             Quaternion::Euler(xSpeed * seconds, ySpeed * seconds, zSpeed * seconds));
}

}  // namespace vexa
