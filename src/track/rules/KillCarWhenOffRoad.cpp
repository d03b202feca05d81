#include "track/rules/KillCarWhenOffRoad.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Random.h"
#include "track/build/Track.h"
#include "track/rules/Killzone.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

namespace {

constexpr float KnotDistance = 30;  // metres, on paths that are made from a track without one

// Tracks that were modelled by hand bring their road's curves, but no path.
void MakeTrackPath(Track& track) {
    SplineShape& path = Object::Create("TrackPath").Add<SplineShape>();
    for (SplineShape* road : track.Owner().GetAllInChildren<SplineShape>()) {
        for (const Spline& source : road->Splines) {
            Spline& spline = path.Splines.emplace_back();
            spline.Closed = true;
            const float step = KnotDistance / std::max(source.Length(), 1.0f);
            for (float at = 0; at < 1; at += step) {
                const Vector3 point = road->Owner().ToWorld(source.At(at));
                spline.Add(point, point, point);
            }
            spline.ComputeLength();
        }
    }
    path.Owner().SetParent(track.RootObject);
    track.TrackPath = &path;
}

}  // namespace

void KillCarWhenOffRoad::OnStart() {
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    carController = Owner().Get<Drv_CarControllerV3>();
    track = World::Instance().FindFirst<Track>();
    if (!track) return;
    if (!track->TrackPath) MakeTrackPath(*track);
    Timer = Random::Shared().Range(0.0f, 2.8f);
    Initialized = true;
}

void KillCarWhenOffRoad::OnFrame() {
    if (!Initialized || EnvironmentSettings::Active().DisableCarKilling) return;
    if (!track || !track->TrackPath || track->TrackPath->Splines.empty()) return;
    Timer += Time::Delta();
    if (Timer <= UpdateTime) return;
    Timer = 0;
    Check();
}

void KillCarWhenOffRoad::Check() {
    if (!carController || !carController->canControl()) return;
    float nearest = 1e9f;
    for (const Spline& spline : track->TrackPath->Splines) {
        nearest = std::min(nearest, spline.Nearest(Owner().Position(), 1).Distance);
        if (nearest <= KillDistanceFromSpline) return;
    }
    Log("min spline distance " + std::to_string(nearest) + " > " + std::to_string(KillDistanceFromSpline) + ". Kill..");
    if (CarBaseData* car = carController->Owner().Get<CarBaseData>()) KillCar(*car, *track);
}

void KillCarWhenOffRoad::KillCar(CarBaseData& car, Track& track) {
    if (track.EventManager) track.EventManager->QueueEvent(EventKillzoneEntered(car, KillReason::OFF_ROAD));
}

static RegisterComponent<KillCarWhenOffRoad> registered("KillCarWhenOffRoad");

}  // namespace vexa
