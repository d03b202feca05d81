#include "race/drivers/PrepareForAIGenerator.h"

#include <cmath>

#include "race/drivers/Drv_AIWaypointsContainer.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/Track.h"
#include "track/road/PathMeshGenerator.h"

namespace vexa {

static RegisterComponent<PrepareForAIGenerator> registered("PrepareForAIGenerator");

static constexpr float LeastInterval = 3;  // metres
static constexpr float StripLength = 8;    // metres of road that one piece of the map covers
static constexpr float Climb = 6;          // metres that a driver may be above or below the map: cars jump
static constexpr float Slope = 60;         // degrees
// Metres from the map's rim to where drivers mean to go: the map reaches that much farther.
static constexpr float Clearance = 1.6f;

void PrepareForAIGenerator::Execute(Track& track) {
    BuildNavMesh(track);
    CreateWaypoints(track);
}

std::vector<NavMesh::Source> PrepareForAIGenerator::GetSources(Track& track) const {
    // The road alone, without what lies beside it: a car that has left it shall come back.
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return {};
    return {{PathMeshGenerator::MakeStrip(*center, track.RoadWidth - 2 * (Margin - Clearance), StripLength), {}, 0}};
}

void PrepareForAIGenerator::BuildNavMesh(Track& track) {
    NavMesh::Remove(_navMesh);
    _navMesh = NavMesh::Build(GetSources(track), {}, {.Climb = Climb, .Slope = Slope, .Clearance = Clearance});
    NavMesh::Add(_navMesh);
}

void PrepareForAIGenerator::OnDestroyed() { NavMesh::Remove(_navMesh); }

void PrepareForAIGenerator::CreateWaypoints(Track& track) {
    WaypointInterval = std::max(LeastInterval, WaypointInterval);
    const Spline* center = track.CenterLine();
    if (!center || center->Length() <= 0) return;
    // The points are counted from the finish line, so that a car's progress begins anew where its lap does.
    const float start = track.Goal ? center->Nearest(track.Goal->Owner().Position()).Fraction : 0;
    const float step = WaypointInterval / center->Length();
    for (const float line : Lines) {
        Object& holder = Object::Create("Waypoint container", track.RootObject);
        auto& route = holder.Add<Drv_AIWaypointsContainer>();
        // The first point lies two intervals past the finish line: a car that comes near it has surely begun its lap.
        // `share` is the share of the lap up to a point.
        for (float share = 2 * step; share < 1; share += step) {
            Object& waypoint = Object::Create("Waypoint " + std::to_string(route.waypoints.size() + 1), &holder);
            const SplineFrame frame = center->FrameAt(std::fmod(start + share, 1.0f));
            waypoint.SetPosition(frame.Position + frame.Right * line);
            route.waypoints.push_back(&waypoint);
        }
    }
}

}  // namespace vexa
