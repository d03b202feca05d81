#pragma once

#include "engine/graphics/Camera.h"
#include "track/build/Track.h"

namespace vexa {

// Puts the camera where a driver's eyes would be, `metres` from the start of the road.
void LookFromSeat(const Track& track, Camera& camera, float metres);

}  // namespace vexa
