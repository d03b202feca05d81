#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_AICarController;
class Drv_AIWaypointsContainer;
class Track;

// The positions of the object's children: if `wayPointsOnly`, of those with "wpt" in their names, otherwise of those
// without.
std::vector<Vector3> PointsFromTransform(const Object& object, bool wayPointsOnly);
// A new route for the driver from checkpoint to checkpoint, all at one height.
Drv_AIWaypointsContainer& BuildWaypointContainer(Drv_AICarController& driver, const Track& track, float height);

}  // namespace vexa
