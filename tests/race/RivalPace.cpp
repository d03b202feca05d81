#include "race/drivers/RivalPace.h"

#include <gtest/gtest.h>

#include <cmath>

#include "career/Leagues.h"
#include "core/ports/RaceEvents.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "reports/GuestRace.h"

namespace vexa {
namespace {

std::shared_ptr<InventoryCarData> AddCar(const char* id, int level, int trophies) {
    const auto car = std::make_shared<InventoryCarData>(id, 10, level);
    car->Trophies = trophies;
    PlayerData::Self->Inventory.CarDatas.push_back(car);
    return car;
}

float PaceAgainst(const std::shared_ptr<InventoryCarData>& car) {
    EXPECT_TRUE(Leagues::Drive(car));
    return RivalPace::For(PlayerData::Self.get(), 1);
}

// After a week in one car the rivals don't get slow because the strongest one in the garage is new.
TEST(RivalPace, SuitsACarThatIsNewToThePlayer) {
    GuestRace::SignIn();
    PlayerData::Self->Inventory.CarDatas.clear();
    PlayerData::Self->Progression.CareerTrophies = 3000;
    const float usual = PaceAgainst(AddCar("v_str#1", 4, 2500));
    const auto strong = AddCar("v_str#6", 7, 0);
    EXPECT_GT(PaceAgainst(strong), usual * 1.02f);
    EXPECT_LT(PaceAgainst(AddCar("v_str#3", 1, 0)), usual * 0.98f);
    const float atFirst = PaceAgainst(strong);
    strong->Trophies = 1500;
    EXPECT_LT(PaceAgainst(strong), atFirst) << "his results tell by now";
}

TEST(RivalPace, LeavesAnUpgradeToThePlayer) {
    GuestRace::SignIn();
    PlayerData::Self->Inventory.CarDatas.clear();
    const auto own = AddCar("v_str#1", 3, 900);
    const auto fresh = AddCar("v_str#6", 3, 0);
    const float usual = PaceAgainst(own), fresher = PaceAgainst(fresh);
    for (const CarPartAssetData* part : MasterCatalog::AllParts())
        if (part->League == own->BaseData()->League)
            PlayerData::Self->PlayerBuilds.PlayerCarBuilds.front()->Fit(
                std::make_shared<InventoryPartData>(part->Id, 1, 5));
    EXPECT_EQ(PaceAgainst(fresh), fresher);
    EXPECT_EQ(PaceAgainst(own), usual);
    own->StatLevel = 5;
    EXPECT_EQ(PaceAgainst(own), usual);
}

TEST(RivalPace, LearnsOverManyRacesWhatANewCarHasGained) {
    GuestRace::SignIn();
    PlayerData::Self->Inventory.CarDatas.clear();
    AddCar("v_str#1", 4, 2500);
    const auto second = AddCar("v_str#6", 4, 200);
    const float before = PaceAgainst(second);
    RivalPace::GetToKnowCarOf(*PlayerData::Self);
    second->StatLevel = 5;
    EXPECT_EQ(PaceAgainst(second), before);
    RivalPace::GetToKnowCarOf(*PlayerData::Self);
    EXPECT_LT(PaceAgainst(second), before * 1.003f);
    for (int race = 0; race < 40; ++race) RivalPace::GetToKnowCarOf(*PlayerData::Self);
    EXPECT_GT(PaceAgainst(second), before * 1.007f);
}

TEST(RivalPace, LeavesOutWhatCannotBe) {
    GuestRace::SignIn();
    PlayerData& player = *PlayerData::Self;
    player.Inventory.CarDatas.clear();
    AddCar("v_str#1", 4, 2500);
    const auto second = AddCar("v_str#6", 4, 200);
    second->UpdateSpec();
    const float usual = PaceAgainst(second);
    AddCar("of another version", 9, 2400);
    EXPECT_EQ(PaceAgainst(second), usual);
    player.Progression.AddModifier("Known Power v_str#6", 0);
    for (const double damaged : {1e300, -5000.0, std::nan("")}) {
        player.Progression.GetModifier("Known Power v_str#6")->Value = damaged;
        EXPECT_EQ(PaceAgainst(second), usual) << damaged;
        RivalPace::GetToKnowCarOf(player);
        EXPECT_EQ(player.Progression.GetModifier("Known Power v_str#6")->Value, second->SPEC) << damaged;
    }
}

// A challenge makes its car a fifth stronger: that is an advantage, not a parade.
TEST(RivalPace, FollowsTheCarOfAChallenge) {
    const CarValues& car = MasterCatalog::GetCarAssetData("v_str#1");
    const float usual = RivalPace::Against(car);
    struct : RaceEvents {
        double AttributeFactor(const std::string&) override { return 1.2; }
    } challenge;
    RaceEvents::Bind(challenge);
    EXPECT_GT(RivalPace::Against(car), usual * 1.01f);
    EXPECT_LT(RivalPace::Against(car), usual * 1.03f);
}

}  // namespace
}  // namespace vexa
