/*
 * Reports cars that enter a volume, as events that carry the car and the reason as a number.
 * Entries before Initialize has supplied the event manager are ignored.
 */
#include "track/build/Killzone.h"

#include "track/build/LapCheckPoint.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// `Player` is the car, whoever drives it.
EventKillzoneEntered::EventKillzoneEntered(CarBaseData& car, KillReason reason) : Player(&car) {
    Data[KEY_REASON] = static_cast<int>(reason);
}

// An event without a stored reason, such as a default-constructed one, counts as KILLZONE.
KillReason EventKillzoneEntered::GetReason() const {
    const auto reason = Data.find(KEY_REASON);
    return reason == Data.end() ? KillReason::KILLZONE : static_cast<KillReason>(reason->second);
}

void Killzone::Initialize(Track& track) { _eventManager = track.EventManager; }

void Killzone::OnTriggerEntered(Collider& other) {
    CarBaseData* car = LapCheckPoint::GetCarFromCollider(other);
    if (car && _eventManager) _eventManager->QueueEvent(EventKillzoneEntered(*car, KillReason::KILLZONE));
}

static RegisterComponent<Killzone> registered("Killzone");

}  // namespace vexa
