/*
 * Lets a car finish a lap only when it crosses the goal after it has visited the goal's
 * checkpoints. The trigger checks the visits, clears them for that car alone and queues an event.
 * Crossings are ignored until Initialize has supplied the event manager.
 */
#include "track/GoalCheckPoint.h"

#include "track/Track.h"
#include "vehicle/CarBaseData.h"

namespace vexa {

bool GoalCheckPoint::HasVisitedAllLapCheckPoints(const CarBaseData& car) const {
    // Null entries count as visited, and so does an empty list: without checkpoints, each crossing
    // finishes a lap.
    return std::ranges::all_of(CheckPoints, [&](LapCheckPoint* point) { return !point || point->HasVisited(car); });
}

void GoalCheckPoint::ResetCheckPoints(const CarBaseData& car) {
    for (LapCheckPoint* point : CheckPoints)
        if (point) point->ResetForPlayer(car);
}

LapCheckPoint* GoalCheckPoint::AddCheckPointAt(Vector3 position, Quaternion rotation) {
    if (!LapCheckPointTemplate) return nullptr;
    Object& copy = *Clone(LapCheckPointTemplate->Owner(), &Owner());
    copy.SetPlace(position, rotation);
    copy.SetActive(true);
    CheckPoints.push_back(copy.Get<LapCheckPoint>());
    return CheckPoints.back();
}

void GoalCheckPoint::AddCheckPointAt(LapCheckPoint& checkpoint) {
    checkpoint.Owner().SetActive(true);
    CheckPoints.push_back(&checkpoint);
}

void GoalCheckPoint::ClearCheckPoints() {
    // Checkpoints that the caller handed in are destroyed too, not just the copies of the
    // template.
    for (LapCheckPoint* point : CheckPoints)
        if (point) point->Owner().Destroy();
    CheckPoints.clear();
}

void GoalCheckPoint::Initialize(Track& track) { _eventManager = track.EventManager; }

void GoalCheckPoint::OnCreated() {
    if (LapCheckPointTemplate)
        LapCheckPointTemplate->Owner().SetActive(false);
    else
        LogWarning("GoalCheckPoint has no LapCheckPointTemplate");
}

void GoalCheckPoint::OnTriggerEntered(Collider& other) {
    CarBaseData* car = LapCheckPoint::GetCarFromCollider(other);
    if (!car || !_eventManager || !HasVisitedAllLapCheckPoints(*car)) return;
    // Cleared before the event is queued, so a second collider of the same car finds the
    // checkpoints unvisited.
    ResetCheckPoints(*car);
    EventCompetitorFinishedLap event;
    event.Player = car;
    _eventManager->QueueEvent(event);
}

static RegisterComponent<GoalCheckPoint> registered("GoalCheckPoint");

}  // namespace vexa
