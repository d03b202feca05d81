#include "track/rules/KillCarWhenOffRoad.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

namespace {

constexpr float KnotDistance = 30;  // metres between the knots of a path that is made here
constexpr float LevelHeight = 4;    // metres; what is higher stands on another road
constexpr float LookHeight = 1;     // metres above the road, where the fence is looked for

// Tracks that were modelled by hand bring their road's curves, but no path.
void MakeTrackPath(Track& track) {
    SplineShape& path = Object::Create("TrackPath").Add<SplineShape>();
    for (SplineShape* road : track.Owner().GetAllInChildren<SplineShape>()) {
        for (const Spline& source : road->Splines) {
            Spline& spline = path.Splines.emplace_back();
            spline.Closed = true;  // on an open road this only adds a stretch near which no car is put back
            const float step = KnotDistance / std::max(source.Length(), 1.0f);
            for (float at = 0; at < 1; at += step) {
                const Vector3 point = road->Owner().ToWorld(source.At(at));
                spline.Add(point, point, point);
            }
            spline.ComputeLength();
        }
    }
    path.Owner().SetParent(track.RootObject);  // only now, or the loop would have found the new path, too
    track.TrackPath = &path;
}

// Whether a fence stands between road and car: a car that was pushed through would scrape along behind the fence for
// the rest of the race.
bool IsBehindFence(Vector3 road, Vector3 car) {
    if (std::abs(car.Y - road.Y) > LevelHeight) return false;
    const Vector3 from = road + Vector3{0, LookHeight, 0}, way = car + Vector3{0, LookHeight, 0} - from;
    return static_cast<bool>(
        Physics::Ray(from, Normalized(way), Length(way), 1u << Physics::Layer("LevelObjectCollider")));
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
    constexpr int Refinements = 1;  // a rough search will do
    SplinePoint nearest{.Distance = 1e9f};
    for (const Spline& spline : track->TrackPath->Splines)
        if (const SplinePoint point = spline.Nearest(position, Refinements); point.Distance < nearest.Distance)
            nearest = point;
    if (nearest.Distance <= KillDistanceFromSpline && !IsBehindFence(nearest.Position, position)) return;
    Log(Owner().Name + " is off the road, " + std::to_string(nearest.Distance) + " m from its middle");
    if (CarBaseData* car = carController->Owner().Get<CarBaseData>()) KillCar(*car, *track);
}

// The race hears of it and puts the car back onto the road.
void KillCarWhenOffRoad::KillCar(CarBaseData& car, Track& track) {
    if (track.EventManager) track.EventManager->QueueEvent(EventKillzoneEntered(car, KillReason::OFF_ROAD));
}

static RegisterComponent<KillCarWhenOffRoad> registered("KillCarWhenOffRoad");

}  // namespace vexa
