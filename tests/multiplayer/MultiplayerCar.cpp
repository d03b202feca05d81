#include "multiplayer/MultiplayerCar.h"

#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "multiplayer/OnlineRace.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "vehicle/assembly/TestDrive.h"

using namespace vexa;

// The car's own device tells again and again that the car is put back on the road, with or without its new place.
TEST(MultiplayerCar, IsNeverSolidWhileItIsHidden) {
    Application::SetHeadless(true);
    for (const bool tellsWhere : {true, false}) {
        const TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Plain);
        const auto& race = Object::Create("Race").Add<OnlineRace>();
        auto driver = std::make_shared<OpponentData>();
        driver->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
        Object& car = OpponentCarBuilder::BuildMultiplayerOpponentCar(
                          /*mayBeTakenOver=*/false, driver, Physics::Layer("Opponent1"), /*attributeChange=*/1)
                          .Owner();
        auto& online = car.Add<MultiplayerCar>();
        online.Init(std::make_shared<relay::Player>(7));
        const auto isSolid = [&] {
            return (Physics::CollidingLayers(car.Layer()) >> Physics::Layer("PlayerCar") & 1u) != 0;
        };
        World::Instance().Frame(Time::FixedStep);
        EXPECT_TRUE(online.IsSeen() && isSolid()) << "on the grid";
        float seen = 0;
        for (float time = 0; time < 10; time += Time::FixedStep) {
            online.OnReceiveCarKilled(static_cast<int>(KillReason::OFF_ROAD));
            if (tellsWhere) online.OnDataReceived(MultiplayerData{.Timestamp = race.Now()}.GetBytes(), /*offset=*/0);
            World::Instance().Frame(Time::FixedStep);
            if (online.IsSeen()) seen += Time::FixedStep;
            ASSERT_TRUE(online.IsSeen() || !isSolid()) << time;
        }
        // The car can be put back only every 2 seconds, and is hidden for 1 second then. Without a place, it stays
        // hidden.
        const double expected = tellsWhere ? 5 : 0;
        EXPECT_NEAR(seen, expected, 0.5);
    }
}
