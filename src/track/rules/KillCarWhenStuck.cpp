#include "track/rules/KillCarWhenStuck.h"

#include "track/build/Track.h"
#include "track/rules/Killzone.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

void KillCarWhenStuck::OnStart() { carController = Owner().Get<Drv_CarControllerV3>(); }

void KillCarWhenStuck::OnFrame() {
    if (!carController || !carController->canControl()) return;
    killTimer += Time::Delta();
    // Measured by the way, since a car that is wedged in trembles.
    if (Distance(Owner().Position(), _from) > MinimumSpeed / 3.6f * TimeToKillInSeconds) {
        _from = Owner().Position();
        killTimer = 0;
    }
    if (killTimer <= TimeToKillInSeconds) return;
    killTimer = 0;
    KillCar();
}

void KillCarWhenStuck::KillCar() {
    CarBaseData* car = carController ? carController->Owner().Get<CarBaseData>() : nullptr;
    const Track* track = World::Instance().FindFirst<Track>();
    if (car && track && track->EventManager)
        track->EventManager->QueueEvent(EventKillzoneEntered(*car, KillReason::STUCK));
}

static RegisterComponent<KillCarWhenStuck> registered("KillCarWhenStuck");

}  // namespace vexa
