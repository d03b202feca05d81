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

// Gives the player a car in which he has won that many trophies.
std::shared_ptr<InventoryCarData> AddCar(const char* id, int level, int trophies) {
    const auto car = std::make_shared<InventoryCarData>(id, /*amount=*/10, level);
    car->Trophies = trophies;
    PlayerData::Self->Inventory.CarDatas.push_back(car);
    return car;
}

// The pace of the rivals when the player drives this car.
float PaceAgainst(const std::shared_ptr<InventoryCarData>& car) {
    EXPECT_TRUE(Leagues::Drive(car));
    return RivalPace::For(PlayerData::Self.get(), /*difficulty=*/1);
}

// After a week in one car, the player takes another. The rivals suit its strength, though he has won nothing in it yet.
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
    EXPECT_LT(PaceAgainst(strong), atFirst)
        << "the more the player races a strong car, the less it makes the rivals faster";
}

// The player feels at once what an upgrade brings.
TEST(RivalPace, StaysTheSameAfterAnUpgrade) {
    GuestRace::SignIn();
    PlayerData::Self->Inventory.CarDatas.clear();
    const auto raced = AddCar("v_str#1", 3, 900);
    const auto fresh = AddCar("v_str#6", 3, 0);
    const float againstRaced = PaceAgainst(raced), againstFresh = PaceAgainst(fresh);
    // Both cars are of one league, and cars of a league share their fitted parts.
    const auto sharedBuild = PlayerData::Self->PlayerBuilds.ActiveBuild();
    for (const CarPartAssetData* part : MasterCatalog::AllParts())
        if (part->League == raced->BaseData()->League)
            sharedBuild->Fit(std::make_shared<InventoryPartData>(part->Id, /*amount=*/1, /*statLevel=*/5));
    EXPECT_EQ(PaceAgainst(fresh), againstFresh);
    EXPECT_EQ(PaceAgainst(raced), againstRaced);
    raced->StatLevel = 5;
    EXPECT_EQ(PaceAgainst(raced), againstRaced);
}

TEST(RivalPace, FollowsANewLevelOfTheCarOverManyRaces) {
    GuestRace::SignIn();
    PlayerData::Self->Inventory.CarDatas.clear();
    AddCar("v_str#1", 4, 2500);
    const auto car = AddCar("v_str#6", 4, 200);
    const float before = PaceAgainst(car);
    const auto race = [] { RivalPace::GetToKnowCarOf(*PlayerData::Self); };
    race();
    car->StatLevel = 5;
    EXPECT_EQ(PaceAgainst(car), before);
    race();
    EXPECT_LT(PaceAgainst(car), before * 1.003f);
    for (int i = 0; i < 40; ++i) race();
    EXPECT_GT(PaceAgainst(car), before * 1.007f);
}

TEST(RivalPace, IgnoresUnknownCarsAndDamagedRecords) {
    GuestRace::SignIn();
    PlayerData& player = *PlayerData::Self;
    player.Inventory.CarDatas.clear();
    AddCar("v_str#1", 4, 2500);
    const auto car = AddCar("v_str#6", 4, 200);
    const float usual = PaceAgainst(car);
    AddCar("a car of another version", 9, 2400);
    EXPECT_EQ(PaceAgainst(car), usual);

    // The player's record keeps how strong the rivals think his car is.
    const char* knownPower = "Known Power v_str#6";
    player.Progression.AddModifier(knownPower, 0);
    car->UpdateSpec();
    const double realPower = car->SPEC;
    for (const double damaged : {1e300, -5000.0, std::nan("")}) {
        player.Progression.GetModifier(knownPower)->Value = damaged;
        EXPECT_EQ(PaceAgainst(car), usual) << damaged;
        RivalPace::GetToKnowCarOf(player);
        EXPECT_EQ(player.Progression.GetModifier(knownPower)->Value, realPower) << damaged;
    }
}

// A challenge makes its car a fifth stronger. The rivals follow a little, so that the player doesn't win every race.
TEST(RivalPace, RisesALittleForTheCarOfAChallenge) {
    const CarValues& car = MasterCatalog::GetCarAssetData("v_str#1");
    const float usual = RivalPace::Against(car);
    struct : RaceEvents {
        double AttributeFactor(const std::string&) override { return 1.2; }
    } challenge;
    RaceEvents::Bind(challenge);  // holds until `challenge` is destroyed at the end of this test
    EXPECT_GT(RivalPace::Against(car), usual * 1.01f);
    EXPECT_LT(RivalPace::Against(car), usual * 1.03f);
}

}  // namespace
}  // namespace vexa
