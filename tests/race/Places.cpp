#include <gtest/gtest.h>

#include <cmath>

#include "race/rules/RacePositionTracker.h"

namespace vexa {

// In an online race, the other players' cars drive on while this game is paused.
TEST(Places, ACarIsFoundAgainAfterAPause) {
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
    // Puts the car near a point of the route, and returns the point at which the tracker finds it after the pause.
    const auto findAt = [&](int index, float secondsPaused) {
        rival.Owner().SetPosition(pointAt(index) + Vector3{3, 0, 0});
        tracker.SecondsUnseen = secondsPaused;
        tracker.RefreshTrackerDatas(statuses);
        return tracker.PositionData.front().WaypointIndex;
    };
    EXPECT_EQ(findAt(3, 1), 3);
    EXPECT_EQ(findAt(33, 10), 33);
    // The tracker searches 5 points for each second, the car's last one among them, and then looks 4 points further.
    EXPECT_EQ(findAt(93, 5), 33 + (5 * 5 - 1) + 4) << "no car passes 60 points in 5 seconds";
}

TEST(Places, ACarIsNeverFoundBeyondTheEndOfAShortRoute) {
    const std::vector<Vector3> points{{0, 0, 0}, {10, 0, 0}, {20, 0, 0}};
    for (std::size_t count = 1; count <= points.size(); ++count) {
        const std::vector<Vector3> route(points.begin(), points.begin() + static_cast<std::ptrdiff_t>(count));
        const int reached = AIRacePositionTracker::CheckClosestWaypoint({5, 0, 0}, route, 0);
        EXPECT_LT(reached, static_cast<int>(count));
    }
}

TEST(Places, InHotLapsDriversWithoutATimeComeLast) {
    World::Instance().Clear();
    auto& tracker = Object::Create("Tracker").Add<HotlapRacePositionTracker>();
    const auto add = [&tracker](float time) -> const CarBaseData& {
        auto& car = Object::Create("Car").Add<CarBaseData>();
        PositionData& entry = tracker.PositionData.emplace_back();
        entry.CarBaseData = &car;
        entry.Time = time;
        return car;
    };
    const CarBaseData &noTime = add(0), &slow = add(40), &fast = add(30), &alsoNoTime = add(0);
    const CarBaseData& player = add(30);  // he always comes last in the list
    tracker.RefreshPositions();
    EXPECT_EQ(player.CurrentPosition, 1) << "of two equal laps, the player's comes first";
    EXPECT_EQ(fast.CurrentPosition, 2);
    EXPECT_EQ(slow.CurrentPosition, 3);
    EXPECT_GT(noTime.CurrentPosition, 3);
    EXPECT_GT(alsoNoTime.CurrentPosition, 3);
}

// The gap to the car ahead isn't the distance divided by the present speed. Otherwise, a car that has just hit a wall
// would be an hour behind.
TEST(Places, AGapIsHowLongAgoTheCarAheadWasHere) {
    PassTimes leader, slow, close;
    float slowWay = -30;  // metres from the line to the slow car
    auto driveUntil = [&, time = 0.0f](float end, float slowSpeed) mutable {
        for (; time < end; time += 0.25f) {
            leader.Reach(50 * time - 10, time);  // starts 10 metres before the line, and drives 50 metres a second
            close.Reach(50 * time - 20, time);   // always 10 metres behind the leader
            slow.Reach(slowWay, time);
            slowWay += slowSpeed * 0.25f;
        }
    };
    driveUntil(2.1f, 10);
    EXPECT_NEAR(slow.SecondsBehind(leader), 2, 0.11f) << "the slow car is now where the leader stood at the start";
    driveUntil(13.1f, 10);
    EXPECT_NEAR(slow.SecondsBehind(leader), 10.8f, 0.05f) << "at 100 m, where the leader was after 2.2 s";
    EXPECT_NEAR(close.SecondsBehind(leader), 0.2f, 0.05f);
    driveUntil(27.1f, 0);
    EXPECT_NEAR(slow.SecondsBehind(leader), 24.75f, 0.06f)
        << "the slow car stands at 102.5 m, where the leader was after 2.25 s: the gap grows";
    driveUntil(400.1f, 0);
    constexpr float LongestShown = 99.9f;  // seconds: any longer gap is shown as this one
    EXPECT_GT(slow.SecondsBehind(leader), LongestShown) << "even when the leader's first times are forgotten";
}

}  // namespace vexa
