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
        tracker.RefreshTrackerDatas(statuses);
        return tracker.PositionData.front().WaypointIndex;
    };
    EXPECT_EQ(seenAt(3, 1), 3);
    EXPECT_EQ(seenAt(33, 10), 33);
    EXPECT_EQ(seenAt(93, 5), 61) << "no car drives so fast";
}

TEST(Places, ARouteOfAFewPointsEnds) {
    const std::vector<Vector3> points{{0, 0, 0}, {10, 0, 0}, {20, 0, 0}};
    for (std::size_t count = 1; count <= points.size(); ++count) {
        const std::vector<Vector3> route(points.begin(), points.begin() + static_cast<std::ptrdiff_t>(count));
        const int reached = AIRacePositionTracker::CheckClosestWaypoint({5, 0, 0}, route, 0);
        EXPECT_LT(reached, static_cast<int>(count));
    }
}

TEST(Places, InHotLapsThoseWithoutATimeComeLast) {
    World::Instance().Clear();
    auto& tracker = Object::Create("Tracker").Add<HotlapRacePositionTracker>();
    const auto add = [&tracker](float time) -> const CarBaseData& {
        auto& car = Object::Create("Car").Add<CarBaseData>();
        PositionData& entry = tracker.PositionData.emplace_back();
        entry.CarBaseData = &car;
        entry.Time = time;
        return car;
    };
    const CarBaseData &damaged = add(0), &slow = add(40), &alike = add(30), &alsoDamaged = add(0), &player = add(30);
    tracker.RefreshPositions();
    EXPECT_EQ(player.CurrentPosition, 1) << "of equal laps the player's leads";
    EXPECT_EQ(alike.CurrentPosition, 2);
    EXPECT_EQ(slow.CurrentPosition, 3);
    EXPECT_GT(damaged.CurrentPosition, 3);
    EXPECT_GT(alsoDamaged.CurrentPosition, 3);
}

// Not the way between them by the speed of the moment: a car that has met a wall would be an hour behind.
TEST(Places, AGapIsHowLongAgoTheCarAheadWasHere) {
    PassTimes leader, slow, close;
    float slowWay = -30;
    auto driveUntil = [&, time = 0.0f](float end, float slowSpeed) mutable {
        for (; time < end; time += 0.25f) {
            leader.Reach(50 * time - 10, time);
            close.Reach(50 * time - 20, time);
            slow.Reach(slowWay, time);
            slowWay += slowSpeed * 0.25f;
        }
    };
    driveUntil(2.1f, 10);  // it has just come to where the leader stood at the start
    EXPECT_NEAR(slow.SecondsBehind(leader), 2, 0.11f);
    driveUntil(13.1f, 10);
    EXPECT_NEAR(slow.SecondsBehind(leader), 10.8f, 0.05f) << "at 100 m, where the leader was after 2.2 s";
    EXPECT_NEAR(close.SecondsBehind(leader), 0.2f, 0.05f);
    driveUntil(27.1f, 0);
    EXPECT_NEAR(slow.SecondsBehind(leader), 24.75f, 0.06f) << "it stands";
    driveUntil(400.1f, 0);
    EXPECT_GT(slow.SecondsBehind(leader), 99.9f) << "the leader's first stretches are forgotten";
}

}  // namespace vexa
