/*
 * Measures every few seconds how far a car is from the nearest spline of the track, and queues a
 * killzone event once that is more than the allowed distance. OnStart has to find a track first,
 * or the checks don't begin.
 */
#include "race/KillCarWhenOffRoad.h"

#include "core/EnvironmentSettings.h"
#include "core/OrvelDebug.h"
#include "engine/Random.h"
#include "track/Killzone.h"

namespace vexa {

static RegisterComponent<KillCarWhenOffRoad> registered("KillCarWhenOffRoad");

void KillCarWhenOffRoad::OnStart() {
    // Initialized then stays false, so switching the setting back later doesn't start the checks
    // for this car.
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    carController = Owner().Get<Drv_CarControllerV3>();
    track = World::Instance().FindFirst<Track>();
    if (!track) return;
    // Cars take turns, so that no frame checks them all.
    Timer = Random::Shared().Range(0.0f, 2.8f);
    Initialized = true;
}

void KillCarWhenOffRoad::OnFrame() {
    if (!Initialized || !track || !track->TrackPath || track->TrackPath->Splines.empty()) return;
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    Timer += Time::Delta();
    // With an UpdateTime of 3, the random start puts the first check 0.2 to 3 seconds after
    // OnStart.
    if (Timer <= UpdateTime) return;
    Timer = 0;
    Check();
}

void KillCarWhenOffRoad::Check() {
    if (!carController || !carController->canControl()) return;
    float smallest = 1e30f;
    for (const Spline& spline : track->TrackPath->Splines) {
        smallest = std::min(smallest, spline.Nearest(Owner().Position(), 1).Distance);
        // One near spline is enough: at distances of 25 and 12 and a limit of 20 the car stays.
        if (smallest <= KillDistanceFromSpline) return;
    }
    OrvelDebug::Log("min spline distance " + std::to_string(smallest) + " > " + std::to_string(KillDistanceFromSpline) +
                    ". Kill..");
    if (auto* car = Owner().Get<CarBaseData>()) KillCar(*car, *track);
}

void KillCarWhenOffRoad::KillCar(CarBaseData& car, Track& track) {
    if (track.EventManager) track.EventManager->QueueEvent(EventKillzoneEntered(car, KillReason::OFF_ROAD));
}

}  // namespace vexa
