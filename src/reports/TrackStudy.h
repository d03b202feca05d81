#pragma once

#include "engine/graphics/Camera.h"
#include "track/build/Track.h"

namespace vexa {

// Shows the road as a player sees it while he drives: from a little behind and above his car, which would be `metres`
// from the start of the road.
void LookFromSeat(const Track& track, Camera& camera, float metres);

}  // namespace vexa
