#include "race/rules/RacePositionTracker.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<AIRacePositionTracker> race("AIRacePositionTracker");
static RegisterComponent<HotlapRacePositionTracker> hotLap("HotlapRacePositionTracker");

static constexpr int WaypointsAhead = 5;  // route points that a car may pass in a second

int AIRacePositionTracker::CheckClosestWaypoint(Vector3 carPosition, const std::vector<Vector3>& waypoints,
                                                int current) {
    const int count = static_cast<int>(waypoints.size());
    if (count == 0) return 0;
    const auto distance = [&](int index) { return Distance(waypoints[static_cast<std::size_t>(index)], carPosition); };
    int end = current + WaypointsAhead;
    if (end > count) end -= count;
    if (end == current) return current;
    int accepted = current;
    float nearest = distance(current);
    for (int i = current; i != end; ++i) {
        if (i == count) i = 0;
        const float next = distance(i);
        if (next > nearest) break;
        nearest = next;
        accepted = i;
    }
    return accepted;
}

int AIRacePositionTracker::FindAhead(Vector3 carPosition, int current) const {
    const auto from = WaypointPositions.begin() + current;
    const auto reach =
        std::min<std::ptrdiff_t>(static_cast<int>(SecondsUnseen) * WaypointsAhead, WaypointPositions.end() - from);
    const auto distance = [&](Vector3 point) { return Distance(point, carPosition); };
    return static_cast<int>(std::ranges::min_element(from, from + reach, {}, distance) - WaypointPositions.begin());
}

void AIRacePositionTracker::MeasureRoute() {
    if (_ways.size() == WaypointPositions.size() + 1) return;
    _ways = {0};
    for (std::size_t i = 0; i < WaypointPositions.size(); ++i)
        _ways.push_back(_ways.back() +
                        Distance(WaypointPositions[i], WaypointPositions[(i + 1) % WaypointPositions.size()]));
}

void AIRacePositionTracker::RefreshTrackerDatas(const CheckpointStatuses& statuses, Vector3) {
    MeasureRoute();
    for (vexa::PositionData& entry : PositionData) {
        const auto status = statuses.find(entry.CarBaseData);
        if (status == statuses.end() || WaypointPositions.empty()) continue;
        entry.SetCurrentLap(status->second.CurrentLap);
        const Vector3 place = entry.CarBaseData->Owner().Position();
        if (SecondsUnseen > LongestStep) entry.WaypointIndex = FindAhead(place, entry.WaypointIndex);
        entry.WaypointIndex = CheckClosestWaypoint(place, WaypointPositions, entry.WaypointIndex);
        const auto next = static_cast<std::size_t>(entry.WaypointIndex + 1);
        const std::size_t target = next < WaypointPositions.size() ? next : 0;
        entry.NextWaypointPosition = WaypointPositions[target];
        for (const std::vector<Vector3>& way : OtherWays)
            if (Distance(way[target], place) < entry.DistanceNextCheckpoint()) entry.NextWaypointPosition = way[target];
        entry.CarBaseData->Driven =
            static_cast<float>(entry.CurrentLap()) * _ways.back() + _ways[next] - entry.DistanceNextCheckpoint();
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
        if (controller && !controller->canControl()) continue;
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
    std::stable_sort(order.begin(), order.end(), [](const auto* a, const auto* b) { return a->Time > b->Time; });
    std::reverse(order.begin(), order.end());
    if (!order.empty() && order.front()->Time == 0) std::rotate(order.begin(), order.begin() + 1, order.end());
    for (std::size_t i = 0; i < order.size(); ++i) order[i]->CarBaseData->CurrentPosition = static_cast<int>(i) + 1;
}

}  // namespace vexa
