#include "track/rules/KillCarWhenOffRoad.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

// Kills a car that is too far from the road, or behind its fence: the race then puts it back onto the road. The track's
// path runs along the middle of the road.
namespace vexa {

namespace {

constexpr float KnotDistance = 30;  // metres between the knots of a path that is made here
constexpr float LevelHeight = 4;    // metres; a car that is so much higher or lower is on another road
constexpr float LookHeight = 1;     // metres above the road, where the fence is looked for

// For tracks that were modelled by hand: they bring their road's curves, but no path.
void MakeTrackPath(Track& track) {
    SplineShape& path = Object::Create("TrackPath").Add<SplineShape>();
    for (SplineShape* road : track.Owner().GetAllInChildren<SplineShape>()) {
        for (const Spline& source : road->Splines) {
            Spline& spline = path.Splines.emplace_back();
            spline.Closed = true;  // an open road's end is joined to its start, as if there were a road between them
            const float step = KnotDistance / std::max(source.Length(), 1.0f);
            for (float at = 0; at < 1; at += step) {
                const Vector3 point = road->Owner().ToWorld(source.At(at));
                spline.Add(point, point, point);  // both handles lie on the knot: straight lines join the knots
            }
            spline.ComputeLength();
        }
    }
    path.Owner().SetParent(track.RootObject);  // only now, or the loop would have found the new path, too
    track.TrackPath = &path;
}

SplinePoint NearestOnPath(const Track& track, Vector3 position) {
    constexpr int Refinements = 1;  // a rough search will do
    SplinePoint nearest{.Distance = 1e9f};
    for (const Spline& spline : track.TrackPath->Splines) {
        const SplinePoint point = spline.Nearest(position, Refinements);
        if (point.Distance < nearest.Distance) nearest = point;
    }
    return nearest;
}

// Whether a fence stands between road and car. A car that was pushed through it can't come back by itself.
bool IsBehindFence(Vector3 road, Vector3 car) {
    const bool isOnOtherRoad = std::abs(car.Y - road.Y) > LevelHeight;
    if (isOnOtherRoad) return false;
    const Vector3 from = road + Vector3{0, LookHeight, 0}, way = car + Vector3{0, LookHeight, 0} - from;
    const LayerMask fences = 1u << Physics::Layer("LevelObjectCollider");
    return static_cast<bool>(Physics::Ray(from, Normalized(way), Length(way), fences));
}

}  // namespace

void KillCarWhenOffRoad::OnStart() {
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    carController = Owner().Get<Drv_CarControllerV3>();
    track = World::Instance().FindFirst<Track>();
    if (!track) return;
    if (!track->TrackPath) MakeTrackPath(*track);
    Timer = Random::Shared().Range(0.0f, 2.8f);  // so that the cars aren't all checked in one frame
    Initialized = true;
}

void KillCarWhenOffRoad::OnFrame() {
    if (!Initialized || EnvironmentSettings::Active().DisableCarKilling) return;
    if (!track || !track->TrackPath || track->TrackPath->Splines.empty()) return;
    Timer += Time::Delta();
    if (Timer <= UpdateTime) return;
    Timer = 0;
    KillIfOffRoad();
}

void KillCarWhenOffRoad::KillIfOffRoad() {
    if (!carController || !carController->canControl()) return;
    const Vector3 position = Owner().Position();
    const SplinePoint nearest = NearestOnPath(*track, position);
    const bool isTooFar = nearest.Distance > KillDistanceFromSpline;
    if (!isTooFar && !IsBehindFence(nearest.Position, position)) return;
    Log(Owner().Name + " is off the road, " + std::to_string(nearest.Distance) + " m from its middle");
    if (CarBaseData* car = carController->Owner().Get<CarBaseData>()) KillCar(*car, *track);
}

void KillCarWhenOffRoad::KillCar(CarBaseData& car, Track& track) {
    if (track.EventManager) track.EventManager->QueueEvent(EventKillzoneEntered(car, KillReason::OFF_ROAD));
}

static RegisterComponent<KillCarWhenOffRoad> registered("KillCarWhenOffRoad");

}  // namespace vexa
