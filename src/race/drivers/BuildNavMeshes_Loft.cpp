#include "race/drivers/BuildNavMeshes_Loft.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "race/drivers/OpponentCar.h"
#include "race/drivers/PrebakedNavMesh.h"
#include "track/build/LapCheckPoint.h"
#include "track/road/PathMeshGenerator.h"

namespace vexa {

static RegisterComponent<BuildNavMeshes_Loft> registered("BuildNavMeshes_Loft");

// Metres above the road.
static constexpr float LookFrom = 4;        // PointsAlong looks down to the road from here
static constexpr float PointHeight = 0.1f;  // the points of a route lie here
static constexpr float DropHeight = 3;      // cars are put here, and drop onto their wheels

// The strip of road is there for the drivers' map: nobody shall see it.
static void HideStrip(Track& track) {
    const auto* strip = track.Owner().GetInChildren<PathMeshGenerator>(InactiveToo);
    if (auto* shown = strip ? strip->Owner().Get<MeshRenderer>() : nullptr) shown->SetEnabled(false);
}

void BuildNavMeshes_Loft::BuildNavMesh(Track& track) {
    HideStrip(track);
    // The track is built before there are cars. When they are there, this function is called again.
    if (CreateFor != ObjectMode::Play || !World::Instance().FindFirst<OpponentAICar>(InactiveToo)) return;
    track.ClearNavMeshes();
    const auto* prebaked = track.Owner().GetInChildren<PrebakedNavMesh>(InactiveToo);
    if (prebaked && !prebaked->WaypointContainers.empty() && prebaked->HasNavMeshData()) return SetUp(track, *prebaked);
    LogError("OLD WAY of processing track prefab. Prebaked nav mesh or waypoint containers missing " + track.Name());
    BuildFromAIPath(track);
}

void BuildNavMeshes_Loft::SetUp(Track& track, const PrebakedNavMesh& prebaked) {
    Log("Track preprocessed OK");
    track.SetNavMesh(prebaked.LoadNavMesh());
    const auto& routes = prebaked.WaypointContainers;
    std::size_t next = 1;  // the first route is the middle of the road: the first car takes the one beside it
    for (OpponentAICar* car : World::Instance().FindAll<OpponentAICar>(InactiveToo)) {
        auto* driver = car->Owner().Get<Drv_AICarController>();
        if (!driver) continue;  // another player drives this car, on his own device
        Drv_AIWaypointsContainer* route = routes[next++ % routes.size()];
        Object& navigator = Object::Create("Navigator");
        if (!route->waypoints.empty()) navigator.SetPosition(route->waypoints.front()->Position());
        driver->InitializeNavigation(track, route, navigator.Add<NavAgent>());
    }
}

void BuildNavMeshes_Loft::MapRoad(Track& track, const Object& road) const {
    // The template may bring a map, but no routes. Then that map is still used.
    const auto* prebaked = track.Owner().GetInChildren<PrebakedNavMesh>(InactiveToo);
    if (prebaked && prebaked->HasNavMeshData()) {
        Log("Prebaked navmesh component found");
        track.SetNavMesh(prebaked->LoadNavMesh());
    } else {
        track.SetNavMesh(NavMesh::Build({CreateSource(road)}, QuantizedBounds(track.Owner().Position(), Size),
                                        {AgentClimb, AgentSlope}));
    }
}

void BuildNavMeshes_Loft::BuildFromAIPath(Track& track) {
    const auto* strip = track.Owner().GetInChildren<PathMeshGenerator>(InactiveToo);
    if (!strip) return LogError(track.Name() + " has no road that drivers could be sent along");
    Object& road = strip->Owner();
    MapRoad(track, road);

    std::vector<Vector3> checkpoints;
    for (const LapCheckPoint* checkpoint : track.Owner().GetAllInChildren<LapCheckPoint>(InactiveToo))
        checkpoints.push_back(checkpoint->Owner().Position());
    Log(std::to_string(checkpoints.size()) + " checkpoints found");

    const std::vector<SplineShape*> paths = track.Owner().GetAllInChildren<SplineShape>(InactiveToo);
    // PointsAlong finds the height of the road by this collider. It is removed when all routes are made.
    auto& surface = road.Add<MeshCollider>();
    surface.SetMesh(road.Get<MeshRenderer>()->GetMesh());
    std::size_t next = 1;  // the first path is the road's own, so the first car takes the second one
    for (OpponentAICar* car : World::Instance().FindAll<OpponentAICar>(InactiveToo)) {
        auto* driver = car->Owner().Get<Drv_AICarController>();
        if (!driver) continue;
        // The driver's navigator starts in front of his car. So the car is put on the track first, no matter where:
        // SetUpRace gives it a place of its own later.
        if (track.StartPositions.size() > 1) {
            const Object& slot = *track.StartPositions[1];
            car->drv()->rigid().Teleport(slot.Position() + Vector3::Up * DropHeight, slot.Rotation());
        }
        const bool hasOtherPaths = paths.size() > 1;  // if not, cars drive from checkpoint to checkpoint
        if (hasOtherPaths && Debugging) Log("Car " + std::to_string(next) + " using alternative path");
        const auto points = hasOtherPaths ? PointsAlong(*paths[next++ % paths.size()], surface) : checkpoints;
        constexpr int EveryPoint = 1;
        driver->InitializeNavigation(track, &BuildWaypointContainerFromPts(*driver, points, EveryPoint));
    }
    road.Remove(surface);
}

std::vector<Vector3> BuildNavMeshes_Loft::PointsAlong(const SplineShape& path, Collider& road) const {
    std::vector<Vector3> points;
    if (path.Splines.empty()) return points;
    for (float t = AlternativePathEvaluationStep; t < 1; t += AlternativePathEvaluationStep) {
        const Vector3 point = path.Owner().ToWorld(path.Splines.front().At(t));
        const RayHit hit = Physics::Ray(road, point + Vector3::Up * LookFrom, -Vector3::Up, 2 * LookFrom);
        if (!hit) LogWarning("Not snapped");
        points.push_back(hit ? hit.Point + Vector3::Up * PointHeight : point);
    }
    return points;
}

Drv_AIWaypointsContainer& BuildNavMeshes_Loft::BuildWaypointContainerFromPts(Drv_AICarController& driver,
                                                                             const std::vector<Vector3>& points,
                                                                             int step) {
    if (driver.waypointsContainer) driver.waypointsContainer->Owner().Destroy();
    Object& holder = Object::Create("WaypointContainer");
    auto& route = holder.Add<Drv_AIWaypointsContainer>();
    for (std::size_t i = 0; i < points.size(); i += static_cast<std::size_t>(step)) {
        Object& waypoint = Object::Create("waypt" + std::to_string(route.waypoints.size() + 1), &holder);
        waypoint.SetPosition(points[i]);
        route.waypoints.push_back(&waypoint);
    }
    driver.waypointsContainer = &route;
    return route;
}

}  // namespace vexa
