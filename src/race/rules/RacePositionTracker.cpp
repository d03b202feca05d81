#include "race/rules/RacePositionTracker.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<AIRacePositionTracker> race("AIRacePositionTracker");
static RegisterComponent<HotlapRacePositionTracker> hotLap("HotlapRacePositionTracker");

static constexpr int WaypointsAhead = 5;  // a car passes fewer route points in a second

int AIRacePositionTracker::CheckClosestWaypoint(Vector3 carPosition, const std::vector<Vector3>& waypoints,
                                                int current) {
    const int count = static_cast<int>(waypoints.size());
    if (count == 0) return 0;
    // On so short a ring a point behind the car may count as one ahead of it. There a car stays at the first point
    // that it reaches, until its next lap.
    if (count <= WaypointsAhead && current > 0) return current;
    const auto distance = [&](int index) { return Distance(waypoints[static_cast<std::size_t>(index)], carPosition); };
    int reached = current;
    for (int step = 1; step < WaypointsAhead; ++step) {
        // The first point lies well past the finish line: a car that comes near it again has begun a new lap.
        const int next = (reached + 1) % count;
        if (distance(next) > distance(reached)) break;
        reached = next;
    }
    return reached;
}

int AIRacePositionTracker::FindAhead(Vector3 carPosition, int current) const {
    const auto from = WaypointPositions.begin() + current;
    const auto reach =
        std::min<std::ptrdiff_t>(static_cast<int>(SecondsUnseen) * WaypointsAhead, WaypointPositions.end() - from);
    const auto distance = [&](Vector3 point) { return Distance(point, carPosition); };
    return static_cast<int>(std::ranges::min_element(from, from + reach, {}, distance) - WaypointPositions.begin());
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
        entry.SetCurrentLap(status->second.CurrentLap);  // a new lap sets WaypointIndex back to 0
        const Vector3 position = entry.CarBaseData->Owner().Position();
        // After a pause the car may be farther ahead than CheckClosestWaypoint looks.
        if (SecondsUnseen > LongestStep) entry.WaypointIndex = FindAhead(position, entry.WaypointIndex);
        entry.WaypointIndex = CheckClosestWaypoint(position, WaypointPositions, entry.WaypointIndex);

        const auto next = static_cast<std::size_t>(entry.WaypointIndex + 1);
        const std::size_t target = next % WaypointPositions.size();
        entry.NextWaypointPosition = WaypointPositions[target];
        // Where the road forks, the car heads for the point that is nearest to it.
        for (const std::vector<Vector3>& way : OtherWays)
            if (Distance(way[target], position) < entry.DistanceNextCheckpoint())
                entry.NextWaypointPosition = way[target];

        const float metresOfLaps = static_cast<float>(entry.CurrentLap()) * _metresTo.back();
        entry.CarBaseData->Driven = metresOfLaps + _metresTo[next] - entry.DistanceNextCheckpoint();
    }
}

static bool IsBehind(const PositionData& other, const PositionData& own) {
    if (other.IsOut() != own.IsOut()) return other.IsOut();
    if (other.CurrentLap() != own.CurrentLap()) return other.CurrentLap() < own.CurrentLap();
    if (other.WaypointIndex != own.WaypointIndex) return other.WaypointIndex < own.WaypointIndex;
    return own.DistanceNextCheckpoint() < other.DistanceNextCheckpoint();
}

void AIRacePositionTracker::RefreshPositions() {
    for (const vexa::PositionData& entry : PositionData) {
        const Drv_CarControllerV3* controller = entry.CarBaseData->drv();
        if (controller && !controller->canControl()) continue;  // a car that has finished keeps its place
        const auto behind = std::count_if(PositionData.begin(), PositionData.end(), [&](const auto& other) {
            return !other.IsFinished && &other != &entry && IsBehind(other, entry);
        });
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
    std::ranges::reverse(order);  // of equal laps the later entry leads: the player's is the last
    std::ranges::stable_sort(order, {}, [](const auto* entry) {
        const bool isMissing = entry->Time == 0;  // a record without its time isn't the fastest
        return std::pair(isMissing, entry->Time);
    });
    for (std::size_t i = 0; i < order.size(); ++i) order[i]->CarBaseData->CurrentPosition = static_cast<int>(i) + 1;
}

}  // namespace vexa
