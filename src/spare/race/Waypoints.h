#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_AICarController;
class Drv_AIWaypointsContainer;
class Track;

// The positions of the object's children. With `wayPointsOnly`, only children with "wpt" in their names count; without
// it, only children whose names lack "wpt".
std::vector<Vector3> PointsFromTransform(const Object& object, bool wayPointsOnly);
// Makes a new route for the driver, which leads from checkpoint to checkpoint. All its points lie at `height`.
Drv_AIWaypointsContainer& BuildWaypointContainer(Drv_AICarController& driver, const Track& track, float height);

}  // namespace vexa
