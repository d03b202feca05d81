/*
 * Builds ghosts and online opponents with OpponentCarBuilder and checks what each kind of car may
 * do in this player's game. A ghost has a picture but nothing that a ray can hit. An online car
 * gets a computer driver and a guard against getting stuck only if it is a bot. The last test runs
 * the same jump with an own car and with another player's, so that the own car proves that the
 * effects can be seen at all.
 */
#include "race/drivers/OpponentCarBuilder.h"

#include <gtest/gtest.h>

#include "career/CompetitorData.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "race/rules/TrackCoinItem.h"
#include "reports/GuestRace.h"
#include "track/rules/KillCarWhenStuck.h"
#include "vehicle/assembly/TestDrive.h"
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
    EXPECT_GE(ghost.Owner().GetAllInChildren<MeshRenderer>().size(), 5u) << "a body and four wheels";
    // The ray starts 5 above the origin and ends 5 below it. It looks in all layers and counts
    // triggers too, so even a collider that pushes nothing would be found.
    EXPECT_FALSE(Physics::Ray({0, 5, 0}, {0, -1, 0}, 10, AllLayers, /*triggersToo=*/true))
        << "a ray from above meets the ghost";
    World::Instance().Clear();
}

TEST(MultiplayerCar, HasADriverOnlyForABot) {
    // Both kinds come from the same method. IsLocal, PlayerCar and the keyboard must be missing
    // from both, as neither car is steered on this device.
    for (const bool isBot : {true, false}) {
        auto member = std::make_shared<OpponentData>();
        member->Name = "Guest";
        member->Bot = isBot;
        member->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
        OpponentCar& car = OpponentCarBuilder::BuildMultiplayerOpponentCar(/*mayBeTakenOver=*/isBot, member,
                                                                           /*layer=*/20, /*attributeChange=*/1);
        EXPECT_EQ(car.Owner().Get<Drv_AICarController>() != nullptr, isBot);
        EXPECT_EQ(car.drv()->IsPlayer, !isBot);
        EXPECT_FALSE(car.drv()->IsLocal);
        EXPECT_EQ(car.drv()->AIController(), isBot);
        EXPECT_EQ(car.Owner().Get<KillCarWhenStuck>() != nullptr, isBot)
            << "a person's car is put back on the road by his own game";
        EXPECT_FALSE(car.Owner().Get<PlayerCar>());
        EXPECT_FALSE(car.Owner().Get<Drv_KeyboardInputs>());
        World::Instance().Clear();
    }
}

// A car jumps into a coin. When it is another player's car, this player's camera doesn't shake, the coin stays, and the
// jump isn't counted.
TEST(MultiplayerCar, OfAnotherPlayerChangesNothingForThisPlayer) {
    for (const bool isOwn : {true, false}) {
        TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Plain);
        GuestRace::SignIn();
        auto& camera = Object::Create("Camera").Add<FollowCamera>();
        camera.TurnsWithTarget = false;
        Object& coin = Object::Create("Coin");
        coin.SetPosition({0, 3, 60});
        auto& box = coin.Add<BoxCollider>();
        box.Size = {6, 6, 6};
        box.SetTrigger(true);
        box.Rebuild();
        const auto& item = coin.Add<TrackCoinItem>();

        auto member = std::make_shared<OpponentData>();
        member->Build.Car = std::make_shared<InventoryCarData>("v_str#6", 1);
        Drv_CarControllerV3& jumping =
            isOwn
                ? drive.AddCar(MasterCatalog::GetCarAssetData("v_str#6"), {})
                : *OpponentCarBuilder::BuildMultiplayerOpponentCar(false, member, Physics::Layer("Opponent1"), 1).drv();
        // The camera follows a car that isn't driven, so only a shake takes the camera away from its planned position.
        camera.AddTarget(drive.Car().Owner());
        jumping.SetCanControl(true);
        // The car falls from a height of 8 onto the coin at height 3, while the followed car is
        // set down 40 to the side, out of its way.
        jumping.rigid().Teleport({0, 8, 60}, {});
        drive.Car().rigid().Teleport({40, 1, 0}, {});
        bool hasShaken = false;
        camera.Jump();  // to its place, without a glide
        for (int i = 0; i < 150; ++i) {
            World::Instance().Frame(Time::FixedStep);
            // A shake lasts only some frames, so one frame with more than 0.02 between the real
            // and the planned position is remembered for the whole run.
            hasShaken |= Distance(camera.Owner().Position(), camera.PlannedPosition()) > 0.02f;
        }
        EXPECT_EQ(hasShaken, isOwn);
        EXPECT_EQ(item.Triggerred, isOwn);
        const auto& jumps =
            dynamic_cast<CarStat&>(*StatsManager::Instance().StatDictionary.at(StatIds::OVERALL_CAR_STATS));
        EXPECT_EQ(jumps.TotalJumps > 0, isOwn);
        // The first pass counts a jump, and the second expects none. So the signed-in player must
        // go before the next pass signs in again.
        PlayerData::Self.reset();
    }
}

}  // namespace
}  // namespace vexa
