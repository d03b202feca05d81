#include "race/drivers/Drv_AIWaypointsContainer.h"

#include <algorithm>

#include "track/build/Track.h"

namespace vexa {

static RegisterComponent<Drv_AIWaypointsContainer> registered("Drv_AIWaypointsContainer");

static constexpr float RoadsApart = 20;  // metres; routes that lie farther apart follow different roads

std::vector<Vector3> Drv_AIWaypointsContainer::waypointsPositions() const {
    std::vector<Vector3> positions;
    for (const Ref<Object>& waypoint : waypoints) positions.push_back(waypoint->Position());
    return positions;
}

// Returns the track's routes if its road forks and they take different ways there. If all routes follow the same road,
// the list is empty.
std::vector<Drv_AIWaypointsContainer*> WaysOf(Track& track) {
    auto routes = track.Owner().GetAllInChildren<Drv_AIWaypointsContainer>(InactiveToo);
    if (routes.empty()) return routes;
    const std::vector<Vector3> first = routes.front()->waypointsPositions();
    // If the track's road forks, all its routes have the same number of points.
    const bool haveSamePointCount = std::ranges::all_of(
        routes, [&](const Drv_AIWaypointsContainer* route) { return route->waypoints.size() == first.size(); });
    if (!haveSamePointCount) return {};
    const bool doesRoadFork = std::ranges::any_of(routes, [&](const Drv_AIWaypointsContainer* route) {
        const std::vector<Vector3> points = route->waypointsPositions();
        for (std::size_t i = 0; i < points.size(); ++i)
            if (Distance(points[i], first[i]) > RoadsApart) return true;
        return false;
    });
    return doesRoadFork ? routes : std::vector<Drv_AIWaypointsContainer*>();
}

}  // namespace vexa
