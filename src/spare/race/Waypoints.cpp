/*
 * Collects points from scene objects: from an object's children, or from a track's checkpoints,
 * which become a driver's route.
 */
#include "spare/race/Waypoints.h"

#include "race/drivers/BuildNavMeshes_Loft.h"
#include "race/drivers/OpponentCar.h"
#include "track/build/LapCheckPoint.h"
#include "track/build/Track.h"

namespace vexa {

// The places of the children that are waypoints; without `wayPointsOnly`, those of the other children instead.
std::vector<Vector3> PointsFromTransform(const Object& object, bool wayPointsOnly) {
    std::vector<Vector3> points;
    for (const Object* child : object.Children()) {
        // The match is case-sensitive and may be anywhere in the name: "left_wpt3" counts, "WPT3"
        // doesn't.
        const bool isWayPoint = child->Name.find("wpt") != std::string::npos;
        if (isWayPoint == wayPointsOnly) points.push_back(child->Position());
    }
    return points;
}

Drv_AIWaypointsContainer& BuildWaypointContainer(Drv_AICarController& driver, const Track& track, float height) {
    std::vector<Vector3> points;
    for (const auto& checkpoint : track.Checkpoints()) {
        const Vector3 at = checkpoint->Owner().Position();
        // The checkpoint's own height is dropped, so the route stays level even where the
        // checkpoints rise or fall.
        points.push_back({at.X, height, at.Z});
    }
    constexpr int EveryPoint = 1;
    return BuildNavMeshes_Loft::BuildWaypointContainerFromPts(driver, points, EveryPoint);
}

}  // namespace vexa
