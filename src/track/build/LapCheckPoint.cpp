/*
 * Reports cars that drive through a gate and remembers which of them have passed it in their lap.
 * The trigger only queues an event; the list changes through MarkVisited and ResetForPlayer,
 * called from outside.
 */
#include "track/build/LapCheckPoint.h"

#include "engine/physics/Body.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// The car is looked up on the object of the attached body, so a collider on a child part still
// leads to it.
CarBaseData* LapCheckPoint::GetCarFromCollider(const Collider& collider) {
    const Body* body = collider.AttachedBody();
    return body ? body->Owner().Get<CarBaseData>() : nullptr;
}

bool LapCheckPoint::HasVisited(const CarBaseData& car) const {
    return std::ranges::any_of(PassedCars, [&](const Ref<CarBaseData>& passed) { return passed.Get() == &car; });
}

void LapCheckPoint::MarkVisited(CarBaseData& car) {
    // Keeps each car in the list once, however often it is marked.
    if (!HasVisited(car)) PassedCars.push_back(&car);
}

void LapCheckPoint::ResetForPlayer(const CarBaseData& car) {
    std::erase_if(PassedCars, [&](const Ref<CarBaseData>& passed) { return passed.Get() == &car; });
}

void LapCheckPoint::Initialize(Track& track) { _eventManager = track.EventManager; }

void LapCheckPoint::OnCreated() {
    // As a trigger, the gate notices cars without stopping them.
    if (Collider* collider = Owner().Get<Collider>()) collider->SetTrigger(true);
}

// Only reports the car. The race calls MarkVisited if the car came here in order.
void LapCheckPoint::OnTriggerEntered(Collider& other) {
    CarBaseData* car = GetCarFromCollider(other);
    if (!car || !_eventManager) return;
    EventCompetitorPassCheckpoint event;
    event.Player = car;
    event.LapCheckPoint = this;
    _eventManager->QueueEvent(event);
}

static RegisterComponent<LapCheckPoint> registered("LapCheckPoint");

}  // namespace vexa
