#include "race/rules/RacePositionTracker.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<AIRacePositionTracker> race("AIRacePositionTracker");
static RegisterComponent<HotlapRacePositionTracker> hotLap("HotlapRacePositionTracker");

// The route is a ring of points along the road. In each lap a car reaches them one after another. The first one lies
// well past the finish line: a car that comes near it again has begun its next lap.

static constexpr int PointsAhead = 4;    // how many points CheckClosestWaypoint looks ahead
static constexpr int PointsASecond = 5;  // more than a car passes in a second

int AIRacePositionTracker::CheckClosestWaypoint(Vector3 carPosition, const std::vector<Vector3>& waypoints,
                                                int current) {
    const int count = static_cast<int>(waypoints.size());
    if (count == 0) return 0;
    // On a short ring, the search below could go all the way round. So a car beyond the first point keeps its point
    // until its next lap.
    const bool isShort = count <= PointsAhead + 1;
    if (isShort && current > 0) return current;
    const auto distance = [&](int index) { return Distance(waypoints[static_cast<std::size_t>(index)], carPosition); };
    int reached = current;
    for (int step = 0; step < PointsAhead; ++step) {
        const int next = (reached + 1) % count;
        if (distance(next) > distance(reached)) break;
        reached = next;
    }
    return reached;
}

int AIRacePositionTracker::FindAhead(Vector3 carPosition, int current) const {
    const auto first = WaypointPositions.begin() + current;
    const std::ptrdiff_t mostPassed = static_cast<int>(SecondsUnseen) * PointsASecond;
    const auto end = first + std::min(mostPassed, WaypointPositions.end() - first);
    const auto distance = [&](Vector3 point) { return Distance(point, carPosition); };
    return static_cast<int>(std::ranges::min_element(first, end, {}, distance) - WaypointPositions.begin());
}

void AIRacePositionTracker::MeasureRoute() {
    const std::size_t count = WaypointPositions.size();
    if (_metresTo.size() == count + 1) return;
    _metresTo = {0};
    for (std::size_t i = 0; i < count; ++i)
        _metresTo.push_back(_metresTo.back() + Distance(WaypointPositions[i], WaypointPositions[(i + 1) % count]));
}

void AIRacePositionTracker::RefreshTrackerDatas(const CheckpointStatuses& statuses) {
    MeasureRoute();
    for (vexa::PositionData& entry : PositionData) {
        const auto status = statuses.find(entry.CarBaseData);
        if (status == statuses.end() || WaypointPositions.empty()) continue;
        const Vector3 position = entry.CarBaseData->Owner().Position();
        entry.SetCurrentLap(status->second.CurrentLap);  // a new lap sets WaypointIndex back to 0
        // After a pause of the game, the car may be farther on than CheckClosestWaypoint looks.
        const bool wasPaused = SecondsUnseen > LongestStep;
        if (wasPaused) entry.WaypointIndex = FindAhead(position, entry.WaypointIndex);
        entry.WaypointIndex = CheckClosestWaypoint(position, WaypointPositions, entry.WaypointIndex);

        const auto next = static_cast<std::size_t>(entry.WaypointIndex + 1);
        const std::size_t target = next % WaypointPositions.size();  // after the last point comes the first one
        entry.NextWaypointPosition = WaypointPositions[target];
        // Where the road forks, the car heads for the point that is nearest to it. DistanceNextCheckpoint is the car's
        // distance to NextWaypointPosition.
        for (const std::vector<Vector3>& way : Routes)
            if (Distance(way[target], position) < entry.DistanceNextCheckpoint())
                entry.NextWaypointPosition = way[target];

        const float metresOfLaps = static_cast<float>(entry.CurrentLap()) * _metresTo.back();
        entry.CarBaseData->Driven = metresOfLaps + _metresTo[next] - entry.DistanceNextCheckpoint();
    }
}

static bool IsBehind(const PositionData& car, const PositionData& rival) {
    if (car.IsOut() != rival.IsOut()) return car.IsOut();
    if (car.CurrentLap() != rival.CurrentLap()) return car.CurrentLap() < rival.CurrentLap();
    if (car.WaypointIndex != rival.WaypointIndex) return car.WaypointIndex < rival.WaypointIndex;
    return car.DistanceNextCheckpoint() > rival.DistanceNextCheckpoint();
}

void AIRacePositionTracker::RefreshPositions() {
    for (const vexa::PositionData& entry : PositionData) {
        const Drv_CarControllerV3* controller = entry.CarBaseData->drv();
        // A car that has finished the race only rolls on, and keeps its place.
        const bool onlyRollsOn = controller && !controller->canControl();
        if (onlyRollsOn) continue;

        const auto behind = std::ranges::count_if(PositionData, [&](const vexa::PositionData& other) {
            return &other != &entry && !other.IsFinished && IsBehind(other, entry);
        });
        // All cars that aren't behind this one count as ahead of it, also those that have finished.
        entry.CarBaseData->CurrentPosition = static_cast<int>(PositionData.size()) - static_cast<int>(behind);
    }
}

void AIRacePositionTracker::SetCarFinishedRace(const CarBaseData& car) {
    for (vexa::PositionData& entry : PositionData) {
        if (entry.CarBaseData.Get() != &car) continue;
        entry.IsFinished = true;
        return;
    }
}

void HotlapRacePositionTracker::RefreshPositions() {
    std::vector<vexa::PositionData*> order;
    for (vexa::PositionData& entry : PositionData) order.push_back(&entry);
    std::ranges::reverse(order);  // the player's entry was the last one: now he comes first among equal laps
    std::ranges::stable_sort(order, {}, [](const auto* entry) {
        const bool isMissing = entry->Time == 0;  // a record without its time isn't the fastest
        return std::pair(isMissing, entry->Time);
    });
    for (std::size_t i = 0; i < order.size(); ++i) order[i]->CarBaseData->CurrentPosition = static_cast<int>(i) + 1;
}

}  // namespace vexa
