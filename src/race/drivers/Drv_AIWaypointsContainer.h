#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Track;

// A route: points to drive to, one after the other.
class Drv_AIWaypointsContainer : public Component {
public:
    enum class Type { FollowWaypoints, ChaseThisObject };

    Type type = Type::FollowWaypoints;  // nothing reads it yet, nor `target`
    std::vector<Ref<Object>> waypoints;
    Ref<Object> target;  // for ChaseThisObject

    std::vector<Vector3> waypointsPositions() const;

    static void Describe(auto& type) {
        type.Field("waypoints", &Drv_AIWaypointsContainer::waypoints);
        type.Field("target", &Drv_AIWaypointsContainer::target);
    }
};

// The routes of a track whose road forks and joins again. All have the same number of points, and points with the same
// index lie side by side. The list is empty when all routes of the track follow the same road.
std::vector<Drv_AIWaypointsContainer*> WaysOf(Track& track);

}  // namespace vexa
