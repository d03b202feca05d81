/*
 * Adds up the time that a controllable car spends below the minimum speed, and queues a killzone
 * event when it has been too long.
 */
#include "race/KillCarWhenStuck.h"

#include "track/Killzone.h"

namespace vexa {

static RegisterComponent<KillCarWhenStuck> registered("KillCarWhenStuck");

void KillCarWhenStuck::OnCreated() { carController = Owner().Get<Drv_CarControllerV3>(); }

void KillCarWhenStuck::OnFrame() {
    if (!carController || !carController->canControl()) return;
    // A single frame at this speed clears the whole count.
    if (carController->speed() >= MinimumSpeed) return Reset();
    killTimer += Time::Delta();
    if (killTimer <= TimeToKillInSeconds) return;
    // Cleared first, so that a car that is still stuck has to wait the full time again before the
    // next event.
    Reset();
    KillCar();
}

void KillCarWhenStuck::KillCar() {
    auto* car = Owner().Get<CarBaseData>();
    auto* track = World::Instance().FindFirst<Track>();
    if (car && track && track->EventManager)
        track->EventManager->QueueEvent(EventKillzoneEntered(*car, KillReason::STUCK));
}

}  // namespace vexa
