#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "race/rules/DistanceJump.h"
#include "reports/RaceRun.h"
#include "tests/trackeditor/Workshop.h"
#include "track/build/GoalCheckPoint.h"
#include "track/land/ThemeManager.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {

// Things that a player lays on his road: all cars feel them.
class RoadThings : public testing::Test {
protected:
    void TearDown() override {
        World::Instance().Clear();
        Physics::Reset();
    }

    // A loop with a long straight on each side: cars go up on the left, at x = 0, and down on the right, at x = 180.
    static TrackData MakeLoop(const std::function<void(Track&)>& change) {
        Workshop shop;
        // A new track already leads three cells up. With four more, the left side is as long as the right one.
        for (const auto& [x, z, count] : {std::tuple{0, 1, 4}, {1, 0, 3}, {0, -1, 7}, {-1, 0, 3}})
            for (int i = 0; i < count; ++i) EXPECT_TRUE(shop.Extend(x, z)) << shop.Rules().Reasons().back();
        EXPECT_TRUE(shop.Track().Closed());
        change(shop.Track());
        const TrackData record = shop.Track().Data;
        World::Instance().Clear();
        return record;
    }
};

TEST_F(RoadThings, PuddlesTakeTheGrip) {
    constexpr Vector3 Places[] = {{180, 0, 240}, {180, 0, 180}, {180, 0, 120}, {180, 0, 60}};
    constexpr const char* Elements[] = {"none", "ice", "oil", "mud"};
    constexpr const char* Surfaces[] = {"Tarmac", "Ice", "Oil", "Grass"};  // mud feels like grass
    const TrackData record = MakeLoop([&](Track& track) {
        const Spline& road = *track.CenterLine();
        for (std::size_t i = 0; i < std::size(Places); ++i)
            for (std::size_t s = 0; s < track.TrackSegments().size(); ++s) {
                const float at = road.Nearest(Places[i]).Fraction;
                if (road.StartOf(s) <= at && at < road.StartOf(s + 1))
                    SetProperty(track.TrackSegments()[s], "element", Elements[i]);
            }
    });

    CarValues car;
    car.File = "brivido";
    FromJson(Files::ReadJson(Files::Content() / "cars/brivido.json"), car);
    TestDrive drive(car, TestDrive::Place::Nowhere);
    Track* track = Track::CreateTrack(
        record, *ThemeManager::Instance().InstantiateBuilderByThemeId(record.ThemeId(), ObjectMode::Play));
    ASSERT_TRUE(track);
    float turned[std::size(Places)];
    for (std::size_t i = 0; i < std::size(Places); ++i) {
        const SplineFrame frame = track->CenterLine()->FrameAt(track->CenterLine()->Nearest(Places[i]).Fraction);
        // A puddle lies on the right half of the road. The car starts in it, 11 metres before its middle. The ray meets
        // the ground ahead of the car.
        const Vector3 spot = frame.Position + frame.Right * 3.4f - frame.Forward * 11;
        drive.Start(spot + Vector3::Up * 0.5f, 180);
        const RayHit hit = Physics::Ray(spot + Vector3{0, 0.9f, -14}, -Vector3::Up, 4);
        ASSERT_TRUE(hit);
        EXPECT_EQ(hit.Hit->GetSurface()->Name, Surfaces[i]);
        // The more grip the tyres have, the farther the car turns.
        drive.For(0.2f, /*gas=*/0, /*steer=*/0);
        drive.Car().rigid().SetVelocity(frame.Forward * 16);
        drive.For(0.7f, /*gas=*/1, /*steer=*/-1);
        const Vector3 velocity = drive.Car().rigid().Velocity();
        turned[i] =
            std::abs(SignedAngle({frame.Forward.X, 0, frame.Forward.Z}, {velocity.X, 0, velocity.Z}, Vector3::Up));
        RecordProperty(Elements[i], std::to_string(turned[i]));
    }
    for (const float slippery : {turned[1], turned[2], turned[3]}) EXPECT_LT(slippery, turned[0] / 2);
}

TEST_F(RoadThings, NoCheckpointStandsAmongTheWaitingCars) {
    constexpr float Grid = 35;  // metres of road before the line, on which the cars wait for the start
    const TrackData record = MakeLoop([](Track& track) {
        // Puts the line 5 metres after the road's start. A loop's start is also its end, so the cars wait on the road's
        // last metres.
        for (ObjectOnTrackData& object : track.Data.TrackObjects)
            if (object.TypeId == ObjectOnTrackData::Goal) SetProperty(object, "positionDistance", 5.0f);
    });
    Track* track = Track::CreateTrack(
        record, *ThemeManager::Instance().InstantiateBuilderByThemeId(record.ThemeId(), ObjectMode::Play));
    ASSERT_TRUE(track && track->Goal);
    const Vector3 line = track->Goal->Owner().Position();
    ASSERT_LT(track->CenterLine()->Nearest(line).Fraction * track->CenterLine()->Length(), 10);
    ASSERT_FALSE(track->Checkpoints().empty());
    EXPECT_GT(Distance(track->Checkpoints().back()->Owner().Position(), line), Grid);
}

TEST_F(RoadThings, AllJumpFromARampAndFinish) {
    RaceRunSettings settings;
    settings.Record = MakeLoop([](Track& track) {
        for (const Vector3 place : {Vector3{180, 0, 120}, Vector3{0, 0, 150}}) {
            ObjectOnTrackData ramp;
            ramp.TypeId = "jump";
            SetProperty(ramp, "positionDistance",
                        track.CenterLine()->Nearest(place).Fraction * track.CenterLine()->Length());
            track.Data.TrackObjects.push_back(ramp);
        }
    });
    int jumps = 0;
    settings.LapEnded = [&](CarBaseData& car, float) {
        for (const DistanceJump* ramp : World::Instance().FindAll<DistanceJump>()) {
            const auto* jump = ramp->ResultOf(car);
            if (jump && jump->Distance > 5) ++jumps;
        }
    };
    const RaceRunResult race = RunRace(settings);
    ASSERT_EQ(race.Problem, "");
    ASSERT_EQ(race.Cars.size(), 6u);
    std::string events;
    for (const std::string& event : race.Events) events += event + "\n";
    for (const RaceRunCar& car : race.Cars) {
        EXPECT_EQ(car.Laps.size(), 2u) << car.Name << "\n" << events.substr(0, 3000);
        EXPECT_LT(car.Tipped, 1) << car.Name;  // seconds
    }
    EXPECT_GE(jumps, 20) << "of 24: two ramps, asked after each of two laps";
}

}  // namespace vexa
