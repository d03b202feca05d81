#include "race/drivers/OpponentCarBuilder.h"

#include <gtest/gtest.h>

#include "career/CompetitorData.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "track/rules/KillCarWhenStuck.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {
namespace {

TEST(GhostCar, IsSeenButNotTouched) {
    auto opponent = std::make_shared<OpponentData>();
    opponent->Name = "Echo";
    opponent->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
    OpponentCar& ghost = OpponentCarBuilder::BuildGhostCar(opponent);
    EXPECT_EQ(ghost.Name(), "Echo");
    EXPECT_EQ(ghost.CompetitorData->Name, "Echo");
    EXPECT_GE(ghost.Owner().GetAllInChildren<MeshRenderer>().size(), 5u);
    EXPECT_FALSE(Physics::Ray({0, 5, 0}, {0, -1, 0}, 10, AllLayers, true));
    World::Instance().Clear();
}

TEST(MultiplayerCar, HasADriverOnlyForABot) {
    for (const bool isBot : {true, false}) {
        auto member = std::make_shared<OpponentData>();
        member->Name = "Guest";
        member->Bot = isBot;
        member->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
        OpponentCar& car = OpponentCarBuilder::BuildMultiplayerOpponentCar(isBot, member, 20, 1);
        EXPECT_EQ(car.Owner().Get<Drv_AICarController>() != nullptr, isBot);
        EXPECT_EQ(car.drv()->IsPlayer, !isBot);
        EXPECT_EQ(car.drv()->AIController(), isBot);
        EXPECT_EQ(car.Owner().Get<KillCarWhenStuck>() != nullptr, isBot) << "kept where this game sends the car";
        EXPECT_FALSE(car.Owner().Get<PlayerCar>());
        EXPECT_FALSE(car.Owner().Get<Drv_KeyboardInputs>());
        World::Instance().Clear();
    }
}

}  // namespace
}  // namespace vexa
