#include "track/build/GoalCheckPoint.h"

#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

bool GoalCheckPoint::HasVisitedAllLapCheckPoints(const CarBaseData& car) const {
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

// For a checkpoint that stands on the track already.
void GoalCheckPoint::AddCheckPointAt(LapCheckPoint& checkpoint) {
    checkpoint.Owner().SetActive(true);
    CheckPoints.push_back(&checkpoint);
}

void GoalCheckPoint::ClearCheckPoints() {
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
    if (!car || !_eventManager) return;
    if (!HasVisitedAllLapCheckPoints(*car)) {
        // A car that comes here late in its lap has missed one of the last checkpoints, perhaps by flying over it. It
        // is put back, or its lap would never end. At the start of the race, cars cross the line before any checkpoint:
        // they may go on.
        const auto hasVisited = [&](LapCheckPoint* point) { return point && point->HasVisited(*car); };
        const bool isLateInLap = std::ranges::count_if(CheckPoints, hasVisited) * 2 > std::ssize(CheckPoints);
        if (isLateInLap) _eventManager->QueueEvent(EventKillzoneEntered(*car, KillReason::WRONG_CHECKPOINT));
        return;
    }
    ResetCheckPoints(*car);
    _crossed.push_back(car);
}

// Physics reports cars in no order. Of those that cross in one frame, the one that is farther past the line was first.
void GoalCheckPoint::OnFrame() {
    if (_crossed.empty()) return;
    std::erase(_crossed, nullptr);
    std::ranges::stable_sort(_crossed, std::greater{}, [this](const Ref<CarBaseData>& car) {
        return Dot(car->Owner().Position() - Owner().Position(), car->Owner().Forward());
    });
    for (CarBaseData* car : std::exchange(_crossed, {})) {
        EventCompetitorFinishedLap event;
        event.Player = car;
        _eventManager->QueueEvent(event);
    }
}

static RegisterComponent<GoalCheckPoint> registered("GoalCheckPoint");

}  // namespace vexa
