#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/MeshRenderer.h"
#include "gamedata/MasterCatalog.h"
#include "race/drivers/BuildNavMeshes_Loft.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/drivers/PrebakedNavMesh.h"
#include "track/build/TrackBuilder.h"
#include "track/road/PathMeshGenerator.h"
#include "track/road/TrackPrefabInstantiator.h"

namespace vexa {
namespace {

// A level oval with three routes, made from a template that only these tests have.
class HandMadeTrack : public testing::Test {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        Time::DriveByHand(1'700'000'000);
        _listener = SetLogListener([this](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) Complaints += std::string(text) + "\n";
        });
    }
    void TearDown() override {
        SetLogListener(_listener);
        World::Instance().Clear();
    }
    void AddOpponents(int count) {
        for (int i = 0; i < count; ++i) {
            auto opponent = std::make_shared<OpponentData>();
            opponent->Name = "Opponent " + std::to_string(i);
            opponent->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
            Cars.push_back(&OpponentCarBuilder::BuildAIOpponentCar(opponent, /*layer=*/20 + i, /*attributeChange=*/1));
        }
    }
    Track& BuildTrack(const char* name) {
        Object& theme = Object::Create("Theme");
        theme.Add<TrackPrefabInstantiator>();
        theme.Add<BuildNavMeshes_Loft>();
        auto& builder = theme.Add<TrackBuilder>();
        for (const auto& step : builder.TrackModifiers) step->CreateFor = ObjectMode::Play;  // as for a race
        TrackData record;
        record.Id = name;
        record.SetPrefabId(name);
        const std::filesystem::path content = Files::Content();
        Files::SetContent("tests/race/content");
        Track* track = Track::CreateTrack(record, builder);
        Files::SetContent(content);
        return *track;
    }
    std::string RouteOf(std::size_t car) const {
        return Cars[car]->Owner().Get<Drv_AICarController>()->waypointsContainer->Name();
    }

    std::vector<OpponentAICar*> Cars;
    std::string Complaints;

private:
    LogListener _listener;
};

TEST_F(HandMadeTrack, BringsItsMapAndRoutes) {
    AddOpponents(4);
    Track& track = BuildTrack("oval");
    EXPECT_EQ(Complaints, "");
    // The template lists the routes Inside, Middle and Outside. The cars get them in turn, from the second one on.
    const char* routes[] = {"Middle", "Outside", "Inside", "Middle"};
    for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(RouteOf(i), routes[i]) << i;
    ASSERT_TRUE(track.NavMeshData);
    EXPECT_EQ(NavMesh::All().size(), 1u);
    track.ClearNavMeshes();
    EXPECT_TRUE(NavMesh::All().empty());
}

// The map, a navigation mesh, is stored with the track. It must be the one that would be made from the road now.
TEST_F(HandMadeTrack, ItsStoredMapFitsItsRoad) {
    BuildTrack("oval");
    const auto& baked = *World::Instance().FindFirst<PrebakedNavMesh>(InactiveToo);
    const NavMesh::Baked made = baked.CreateNavMeshdata();
    EXPECT_EQ(baked.NavMeshData.Corners, made.Corners) << ToJson(made).Text();
    ASSERT_EQ(baked.NavMeshData.Points.size(), made.Points.size());
    for (std::size_t i = 0; i < made.Points.size(); ++i)
        EXPECT_LT(Distance(baked.NavMeshData.Points[i], made.Points[i]), 0.01f) << i;
}

TEST_F(HandMadeTrack, IsDrivenRoundByItsRoutes) {
    AddOpponents(3);
    const Track& track = BuildTrack("oval");
    for (std::size_t i = 0; i < Cars.size(); ++i) {
        const Object& slot = *track.StartPositions[i];
        Cars[i]->drv()->rigid().Teleport(slot.Position() + Vector3::Up, slot.Rotation());
        Cars[i]->OnStartRace();
    }
    constexpr int Seconds = 60, FramesASecond = 60;
    for (int frame = 0; frame < Seconds * FramesASecond; ++frame) World::Instance().Frame(1.0f / FramesASecond);
    for (const OpponentAICar* car : Cars) EXPECT_GE(car->Owner().Get<Drv_AICarController>()->lap, 3) << car->Name();
}

// The player has paid for his upgrade, and must feel it.
TEST_F(HandMadeTrack, RivalsGainNothingFromThePlayersUpgrade) {
    AddOpponents(3);
    BuildTrack("oval");
    CarBaseData* player = Cars[2];
    const auto topSpeedAgainstPlayer = [&](std::size_t car) {
        auto& driver = *Cars[car]->Owner().Get<Drv_AICarController>();
        driver.MeetRival(/*rival=*/player, player);
        return driver.TopSpeed();
    };
    const float before = topSpeedAgainstPlayer(0);
    player->drv()->Engine.maxspeed *= 1.2f;
    // Car 1 is like car 0, but hasn't met the player yet.
    EXPECT_FLOAT_EQ(topSpeedAgainstPlayer(1), before);
}

// A driver who follows the player stays close behind him, but doesn't run into him.
TEST_F(HandMadeTrack, ADriverIsFasterTheFartherThePlayerIsAhead) {
    AddOpponents(2);
    const Object& slot = *BuildTrack("oval").StartPositions[0];
    auto& driver = *Cars[0]->Owner().Get<Drv_AICarController>();
    driver.AIStrategy = &OpponentCarBuilder::AIStrategies().front();
    driver.Rival = Cars[1];  // stands for the player
    Cars[0]->drv()->rigid().Teleport(slot.Position() + Vector3::Up, slot.Rotation());
    Cars[0]->OnStartRace();
    const auto speedWhenBehindBy = [&](float metres) {
        Cars[1]->Driven = Cars[0]->Driven + metres;
        for (int step = 0; step < 200; ++step) World::Instance().Frame(Time::FixedStep);
        return driver.maximumSpeed;
    };
    const float near = speedWhenBehindBy(10);
    EXPECT_GT(speedWhenBehindBy(60), 1.03f * near);
}

TEST_F(HandMadeTrack, WithoutRoutesTheCarsFollowItsPaths) {
    AddOpponents(3);
    const Track& track = BuildTrack("oval-bare");
    EXPECT_TRUE(Complaints.starts_with("OLD WAY of processing track prefab.")) << Complaints;
    EXPECT_EQ(std::ranges::count(Complaints, '\n'), 1) << Complaints;
    const float radii[] = {67, 73, 70};  // metres: the template's inside path, its outside path and its road
    for (std::size_t i = 0; i < 3; ++i) {
        const auto points = Cars[i]->Owner().Get<Drv_AICarController>()->waypointsContainer->waypointsPositions();
        ASSERT_EQ(points.size(), 33u);  // one after every 3 % of the path
        float widest = 0;
        for (const Vector3 point : points) {
            widest = std::max(widest, std::abs(point.X));
            EXPECT_NEAR(point.Y, 0.1f, 0.01f);  // just above the road
        }
        EXPECT_NEAR(widest, radii[i], 0.5f) << i;
    }
    EXPECT_FALSE(track.NavMeshData->IsEmpty());
}

TEST_F(HandMadeTrack, WithoutOpponentsThereIsNoMap) {
    const Track& track = BuildTrack("oval");
    EXPECT_FALSE(track.NavMeshData);
    // Maps are made from a plain strip of road, which is always hidden.
    EXPECT_FALSE(World::Instance().FindFirst<PathMeshGenerator>()->Owner().Get<MeshRenderer>()->Enabled());
}

TEST(NavMeshBounds, RoundTheirCenterDownToTenthsOfTheirSize) {
    const Bounds box = BuildNavMeshesBase::QuantizedBounds(/*position=*/{123, 47, -12}, /*size=*/{500, 200, 500});
    EXPECT_EQ(box.Center(), (Vector3{100, 40, -50}));
    EXPECT_EQ(box.Size(), (Vector3{500, 200, 500}));
}

}  // namespace
}  // namespace vexa
