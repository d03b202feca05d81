/*
 * Each frame adds a small turn, scaled by the frame's time, about the object's own axes.
 */
#include "track/scenery/SteadyTurn.h"

namespace vexa {

void SteadyTurn::OnFrame() {
    Owner().SetLocalRotation(Owner().LocalRotation() * Quaternion::Euler(DegreesPerSecond * Time::Delta()));
}

static RegisterComponent<SteadyTurn> registered("SteadyTurn");

}  // namespace vexa
