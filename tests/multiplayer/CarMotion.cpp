#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "multiplayer/MultiplayerData.h"

using namespace vexa;

TEST(CarState, TravelsIn74Bytes) {
    MultiplayerData data;
    data.Timestamp = 12.5;
    data.Position = {1, 2, 3};
    data.Wheels[0].GroundTakesMarks = data.Wheels[2].GroundTakesMarks = true;
    data.Wheels[3].IsSlipping = data.Boosting = true;
    data.Wheels[1].GroundParticleIndex = 4;
    data.Wheels[1].GroundParticleEndSize = 0.5f;
    const std::string bytes = data.GetBytes();
    ASSERT_EQ(bytes.size(), MultiplayerData::Size);
    EXPECT_EQ(bytes[36], 0b10101);  // boost, and the wheels 2 and 0, whose ground takes marks
    EXPECT_EQ(bytes[37], 0b1000);   // the slipping wheel 3
    const MultiplayerData read = MultiplayerData::Parse("ab" + bytes, 2);
    EXPECT_EQ(read.GetBytes(), bytes);
    EXPECT_THROW(MultiplayerData::Parse(bytes, 1), std::out_of_range);
    data.Position.Y = std::numeric_limits<float>::quiet_NaN();
    EXPECT_THROW(MultiplayerData::Parse(data.GetBytes(), 0), std::out_of_range);
}

// A car in a bend, about as fast as its tyres hold.
static MultiplayerData InBend(double time) {
    constexpr double Speed = 30, Radius = 40;  // metres a second, metres
    MultiplayerData data;
    const double angle = time * Speed / Radius;
    data.Timestamp = time;
    data.Position = {static_cast<float>(Radius * std::cos(angle)), 0, static_cast<float>(Radius * std::sin(angle))};
    data.Orientation = Quaternion::LookRotation(
        {-static_cast<float>(std::sin(angle)), 0, static_cast<float>(std::cos(angle))}, Vector3::Up);
    return data;
}

TEST(CarState, IsGuessedBetweenSamplesAndAfterTheLastOne) {
    FrameHistory history;
    for (int i = 0; i <= 7; ++i) history.Add(InBend(i * 0.1));
    EXPECT_EQ(history.Count(), FrameHistory::Most);
    EXPECT_LT(Distance(history.At(0.45, /*mostSecondsAhead=*/1).Position, InBend(0.45).Position), 0.2f);
    EXPECT_LT(Distance(history.At(0.85, 1).Position, InBend(0.85).Position), 0.25f);
    // When the link stalls, the car doesn't drive on to the horizon.
    EXPECT_LT(Distance(history.At(100, 0.5).Position, InBend(0.7).Position), 30.0f);
    history.Add(InBend(0.65));  // ignored: it came after a newer sample
    EXPECT_NEAR(history.Newest().Timestamp, 0.7, 1e-6);
    MultiplayerData rushed = InBend(0.7 + 1e-9);
    rushed.Position.Y = 3;
    history.Add(rushed);  // ignored: it lies too close to the newest sample in time
    EXPECT_LT(Distance(history.At(0.8, 1).Position, InBend(0.8).Position), 0.25f);
}

TEST(CarState, ACarThatWasPutBackDoesntFlyThere) {
    FrameHistory history;
    for (int i = 0; i < 4; ++i) history.Add(InBend(i * 0.1));
    MultiplayerData elsewhere = InBend(0.4);
    elsewhere.Position = {500, 0, 0};
    history.Add(elsewhere);
    EXPECT_EQ(history.At(0.35, 1).Position, elsewhere.Position);
}

TEST(CarState, ASilentCarDrivesOnAlongTheRoad) {
    Spline bend;  // a quarter of a circle with a radius of 100 metres
    bend.Add({100, 0, 0}, {100, 0, -55}, {100, 0, 55});
    bend.Add({0, 0, 100}, {55, 0, 100}, {-55, 0, 100});
    bend.ComputeLength();
    MultiplayerData car;
    car.Position = {103, 0.5f, 0};
    DriveOn(car, bend, /*speed=*/40, /*seconds=*/2);
    EXPECT_NEAR(std::atan2(car.Position.Z, car.Position.X), 0.8f, 0.02f) << "80 metres along the circle";
    EXPECT_NEAR(std::hypot(car.Position.X, car.Position.Z), 103, 0.5f);
    EXPECT_NEAR(car.Position.Y, 0.5f, 0.01f);
    // Only a slow car speeds up: it gains 8 metres a second in each second. This one stands on the grid.
    car.Position = {100, 0, 0};
    DriveOn(car, bend, /*speed=*/0, /*seconds=*/3);
    EXPECT_NEAR(std::atan2(car.Position.Z, car.Position.X), 0.36f, 0.02f) << "36 metres along the circle";
}
