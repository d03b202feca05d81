#include "race/drivers/PrepareForAIGenerator.h"

#include <cmath>

#include "race/drivers/Drv_AIWaypointsContainer.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/Track.h"
#include "track/road/PathMeshGenerator.h"

namespace vexa {

static RegisterComponent<PrepareForAIGenerator> registered("PrepareForAIGenerator");

// A driver of the game finds his way by a map of the road, and by a route: a row of points to which he drives, one
// after the other.
void PrepareForAIGenerator::Execute(Track& track) {
    BuildNavMesh(track);
    CreateWaypoints(track);
}

// A driver's way over the map stays this many metres inside the map's rim. So a driver who cuts a corner a little is
// still on the map.
static constexpr float Clearance = 1.6f;

std::vector<NavMesh::Source> PrepareForAIGenerator::GetSources(Track& track) const {
    // The map covers only the road, and not the land beside it: a car that has left the road shall drive back onto it.
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return {};
    // Drivers shall stay Margin metres inside the road's edge, and they stay Clearance metres inside the map's rim. So
    // the rim lies inside the road's edge by the difference.
    const float rimInsideEdge = Margin - Clearance;
    const float width = track.RoadWidth - 2 * rimInsideEdge;
    constexpr float pieceLength = 8;  // metres
    constexpr int drivable = 0;
    return {{PathMeshGenerator::MakeStrip(*center, width, pieceLength), {}, drivable}};
}

void PrepareForAIGenerator::BuildNavMesh(Track& track) {
    constexpr float climb = 6;   // metres that a driver may be above or below the map: cars jump
    constexpr float slope = 60;  // degrees
    NavMesh::Remove(_navMesh);
    const Bounds everywhere;
    _navMesh = NavMesh::Build(GetSources(track), everywhere, {.Climb = climb, .Slope = slope, .Clearance = Clearance});
    NavMesh::Add(_navMesh);
}

void PrepareForAIGenerator::OnDestroyed() { NavMesh::Remove(_navMesh); }

void PrepareForAIGenerator::CreateWaypoints(Track& track) {
    constexpr float leastInterval = 3;  // metres
    WaypointInterval = std::max(leastInterval, WaypointInterval);
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return;
    // All places and distances along the road are shares of its length here, from 0 to 1.
    const float finishLine = track.Goal ? center->Nearest(track.Goal->Owner().Position()).Fraction : 0;
    const float interval = WaypointInterval / center->Length();
    // A driver counts a point as passed when it is still 40 metres ahead of him. So the first point lies some way past
    // the finish line, usually 30 metres: he passes it about where his lap begins.
    const float firstPastLine = 2 * interval;
    for (const float aside : Lines) {  // a route for each
        Object& holder = Object::Create("Waypoint container", track.RootObject);
        auto& route = holder.Add<Drv_AIWaypointsContainer>();
        for (float pastLine = firstPastLine; pastLine < 1; pastLine += interval) {
            Object& waypoint = Object::Create("Waypoint " + std::to_string(route.waypoints.size() + 1), &holder);
            const SplineFrame frame = center->FrameAt(std::fmod(finishLine + pastLine, 1.0f));
            waypoint.SetPosition(frame.Position + frame.Right * aside);
            route.waypoints.push_back(&waypoint);
        }
    }
}

}  // namespace vexa
