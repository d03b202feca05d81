#include <gtest/gtest.h>

#include <cmath>

#include "race/rules/RacePositionTracker.h"

namespace vexa {

// Online the others drive on while this game stands still.
TEST(Places, ACarIsFoundWhereItHasDrivenUnseen) {
    World::Instance().Clear();
    auto& tracker = Object::Create("Tracker").Add<AIRacePositionTracker>();
    constexpr int Points = 100;
    const auto pointAt = [](int index) {
        const float angle = 2 * Pi * static_cast<float>(index) / Points;
        return Vector3{240 * std::sin(angle), 0, 240 * std::cos(angle)};
    };
    for (int i = 0; i < Points; ++i) tracker.WaypointPositions.push_back(pointAt(i));
    auto& rival = Object::Create("Rival").Add<CarBaseData>();
    tracker.PositionData.emplace_back().CarBaseData = &rival;
    CheckpointStatuses statuses{{&rival, {}}};
    const auto seenAt = [&](int index, float unseen) {
        rival.Owner().SetPosition(pointAt(index) + Vector3{3, 0, 0});
        tracker.SecondsUnseen = unseen;
        tracker.RefreshTrackerDatas(statuses, {});
        return tracker.PositionData.front().WaypointIndex;
    };
    EXPECT_EQ(seenAt(3, 1), 3);
    EXPECT_EQ(seenAt(33, 10), 33);
    EXPECT_EQ(seenAt(93, 5), 61) << "no car drives so fast";
}

}  // namespace vexa
