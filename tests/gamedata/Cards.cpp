/*
 * Checks the rules for cards, builds, upgrades and ranks, and how the catalogs answer ids they
 * don't know. An InventoryCarData holds only an id and the player's own values; attributes come
 * from the catalog's entry for that id, so the Cards tests change that entry to get round numbers.
 * SetUp writes the needed config before each test, and TearDown puts the car back. The Catalog,
 * Sprites, Paints and Skins tests do without this fixture.
 */
#include <gtest/gtest.h>

#include <set>

#include "backend/GameConfig.h"
#include "core/ports/SignedInPlayer.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "gamedata/CarPartBuild.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {
namespace {

class Cards : public testing::Test {
protected:
    void SetUp() override {
        GameConfig::BuildGeneral = {};
        // Power starts at 100 and has 400 more to give out according to the attributes, so it lies
        // between 100 and 500.
        GameConfig::BuildGeneral.SPECBaseValue = LeastPower;
        GameConfig::BuildGeneral.SPECDistributedValue = MostPower - LeastPower;
        // A card's attributes are added up and measured against this, so a sum of 1000 gives full
        // power.
        GameConfig::BuildGeneral.CardAttributeAbsoluteMaximum = 1000;
        GameConfig::BuildGeneral.BuildAttributeMaximum = 100000;
        GameConfig::CardStackUpgrade.LevelsPerCardRarity.MaxLevel = {10, 10, 10, 10};
        // The index is the level the card has now: from level 3 an upgrade costs 30.
        GameConfig::CardStackUpgrade.CoinsRequiredToUpgrade.Rare = {0, 10, 20, 30, 40};
        // The catalog is shared by all tests, so the car must be copied before a test changes it.
        _kept = *_car;
    }
    void TearDown() override { *_car = _kept; }

    static constexpr int LeastPower = 100, MostPower = 500;
    CardDataCalculator _calculator;
    // The game never changes a car of the catalog; only these tests do.
    CarValues* _car = const_cast<CarValues*>(&MasterCatalog::GetCarAssetData("v_str#3"));
    CarValues _kept;
};

// The growth compounds: level 3 is a tenth on top of 110, not two tenths of 100.
TEST_F(Cards, AttributesGrowByATenthWithEachLevel) {
    EXPECT_EQ(_calculator.CalculateAttributeValue(100, 1), 100);
    EXPECT_EQ(_calculator.CalculateAttributeValue(100, 2), 110);
    EXPECT_EQ(_calculator.CalculateAttributeValue(100, 3), 121);
}

// A speed of 1 out of 1000 earns 0.4 of the 400 points, which is rounded up to 1. A speed of 5000
// is far above the maximum and is held at the greatest power. Without a card the answer is the
// least power, not an error.
TEST_F(Cards, PowerIsRoundedUpAndStaysInItsLimits) {
    InventoryCarData car("v_str#3", 1);
    _car->Speed = 1;
    _car->Acceleration = _car->Handling = _car->Boost = 0;
    EXPECT_EQ(_calculator.CalculateCardSpec(&car), LeastPower + 1);
    _car->Speed = 5000;
    EXPECT_EQ(_calculator.CalculateCardSpec(&car), MostPower);
    EXPECT_EQ(_calculator.CalculateCardSpec(nullptr), LeastPower);
}

TEST_F(Cards, ABuildsAttributesAreScaledRoundedDownAndLimited) {
    CarPartBuild build;
    build.Car = std::make_shared<InventoryCarData>("v_str#3", 1);
    _car->Speed = 100;
    _car->Acceleration = 101;
    _car->Handling = 900;
    GameConfig::BuildGeneral.BuildAttributeMaximum = 500;
    // 101 * 0.95 is 95.95 and becomes 95. 900 * 0.95 is 855 and is cut to the maximum of 500 set
    // above.
    const AttributeData values = build.GetBuildAttributes(0.95);
    EXPECT_EQ(values.Speed, 95);
    EXPECT_EQ(values.Acceleration, 95);
    EXPECT_EQ(values.Handling, 500);
    // A slot without a part gives null, so callers have to check for it.
    EXPECT_EQ(build.GetPartData(CarPartType::Engine), nullptr);
}

TEST_F(Cards, PartsCountInTheBuildsPower) {
    // The card's maximum is for the sum of its four attributes, the build's for each of them. With these values, a car
    // without parts has the same power as its card.
    GameConfig::BuildGeneral.BuildAttributeMaximum = GameConfig::BuildGeneral.CardAttributeAbsoluteMaximum / 4;
    CarPartBuild build;
    // A build without a car is allowed and has the least power.
    EXPECT_EQ(build.GetBuildSpecValue(), LeastPower);
    build.Car = std::make_shared<InventoryCarData>("v_str#3", 1);
    const int alone = build.GetBuildSpecValue();
    EXPECT_EQ(alone, _calculator.CalculateCardSpec(build.Car.get()));
    build.Fit(std::make_shared<InventoryPartData>("cp_eng#1", 1, /*level=*/2));
    EXPECT_GT(build.GetBuildSpecValue(), alone);
}

TEST_F(Cards, PartsAddToTheirCarAtTheirOwnLevel) {
    CarPartBuild build;
    build.Car = std::make_shared<InventoryCarData>("v_str#3", 1);
    const int alone = build.GetBuildAttributes().Speed;
    const int gain = MasterCatalog::GetPartAssetData("cp_eng#1").Speed;
    // With a gain of 0 the comparison below would hold even if parts were ignored.
    ASSERT_GT(gain, 0);
    constexpr int Level = 2;
    build.Fit(std::make_shared<InventoryPartData>("cp_eng#1", 1, Level));
    EXPECT_EQ(build.GetBuildAttributes().Speed, alone + _calculator.CalculateAttributeValue(gain, Level));
    // Writing to Parts directly replaces the engine as well. A part whose id the catalog doesn't
    // know adds nothing, so the car's own speed is left.
    build.Parts = {std::make_shared<InventoryPartData>("p_gone", 1)};
    EXPECT_EQ(build.GetBuildAttributes().Speed, alone);
}

// Parts 1 to 4 of a kind are made for the car's league, the best one last. Part 5 is made for another league.
TEST_F(Cards, EachSlotHoldsOnePartOfTheCarsLeague) {
    const auto part = [](const char* id) { return std::make_shared<InventoryPartData>(id, 1); };
    const auto fitted = [](const CarPartBuild& build) {
        std::set<std::string> ids;
        for (const auto& each : build.Parts) ids.insert(each->Id);
        return ids;
    };
    using Ids = std::set<std::string>;
    CarPartBuild build;
    build.Car = std::make_shared<InventoryCarData>("v_str#3", 1);
    // Fit always replaces the part in the same slot, even a better one: engine 1 takes the place
    // of engine 3.
    build.Fit(part("cp_eng#3"));
    build.Fit(part("cp_eng#1"));
    EXPECT_EQ(fitted(build), Ids{"cp_eng#1"});

    build.Fit(part("cp_tir#2"));
    // FitIfBetter keeps tyre 2 over tyre 1 and puts engine 4 in place of engine 1. A part of
    // another league isn't fitted even though its slot is empty.
    build.FitIfBetter(part("cp_tir#1"));
    build.FitIfBetter(part("cp_eng#4"));
    build.FitIfBetter(part("cp_sus#5"));
    EXPECT_EQ(fitted(build), (Ids{"cp_eng#4", "cp_tir#2"}));

    // Fit itself doesn't look at the league, and push_back goes past the slots altogether.
    // DropStrangeParts removes both kinds: parts of another league and parts the catalog doesn't
    // know.
    build.Fit(part("cp_eng#5"));
    build.Parts.push_back(part("p_gone"));
    build.DropStrangeParts();
    EXPECT_EQ(fitted(build), Ids{"cp_tir#2"});
}

// What cars need stands in content/config/rules.json; the price of a part is set in SetUp.
TEST_F(Cards, UpgradesTakeCardsAndCoinsUpToLevelTen) {
    EXPECT_EQ(_calculator.GetRequiredAmountForNextLevel(1), 20);
    EXPECT_EQ(_calculator.GetRequiredAmountForNextLevel(9), 500);
    // Beyond the last upgrade the amount stays that of the last one, so a level that is too high
    // does no harm to the look-up.
    EXPECT_EQ(_calculator.GetRequiredAmountForNextLevel(12), 500);
    EXPECT_EQ(_calculator.GetUpgradePrice(RarityId::Rare, 3), 30);

    struct : SignedInPlayer {
        // Cars are paid for in "SC"; for any other currency this player is always too poor.
        bool CanAfford(const std::string& currency, int price) override { return currency == "SC" && Coins >= price; }
        int Coins = 350;  // the price of a car's first upgrade
    } player;
    SignedInPlayer::Bind(player);  // until `player` is destroyed
    // The price depends on the level alone. That the player has no cards of this kind makes no
    // difference to it.
    EXPECT_EQ(InventoryCarData("v_str#3", 0, /*level=*/5).UpgradePrice(), 2900);
    EXPECT_EQ(InventoryCarData("v_str#3", 0, /*level=*/9).UpgradePrice(), 15000);
    EXPECT_EQ(InventoryPartData("cp_eng#2", 0, /*level=*/3).UpgradePrice(), 30)
        << "a part's price is that of its rarity";

    // An upgrade needs 20 cards and 350 coins at once. Each is first one short while the other is
    // enough, which shows that both are checked and that the exact amount will do.
    InventoryCarData car("v_str#3", 20 - 1);
    EXPECT_FALSE(car.CanUpgrade());
    car.Amount = 20;
    EXPECT_TRUE(car.CanUpgrade());
    player.Coins = 350 - 1;
    EXPECT_FALSE(car.CanUpgrade());

    // Cards and coins are now plentiful, so only the level can decide: 9 still allows an upgrade,
    // 10 doesn't.
    player.Coins = 100000;
    car.Amount = 100000;
    car.StatLevel = 9;
    EXPECT_TRUE(car.CanUpgrade());
    car.StatLevel = 10;
    EXPECT_FALSE(car.CanUpgrade());
    EXPECT_TRUE(car.IsMaxed());
    // The catalog gives out another car's data for an unknown id, but such a car still can't be
    // upgraded.
    EXPECT_FALSE(InventoryCarData("v_none#1", 100000).CanUpgrade());
}

// Rank 0 starts at 0 trophies, the next ones at 40, 80, 160 and so on, up to 5000: see content/config/rules.json.
TEST_F(Cards, ACarsRankFollowsItsTrophies) {
    InventoryCarData car("v_str#3", 1);
    // 100 lies between the 80 of rank 2 and the 160 of rank 3.
    car.Trophies = 100;
    EXPECT_EQ(car.GetRank(), 2);
    EXPECT_EQ(car.GetCurrentRankTrophies(), 80);
    EXPECT_EQ(car.GetNextRankTrophies(), 160);
    car.Trophies = 5000;
    EXPECT_TRUE(car.IsAtMaxRank());
    // At the top there is no next rank, and -1 says so; it must not be used as an amount of
    // trophies.
    EXPECT_EQ(car.GetNextRankTrophies(), -1);
}

TEST_F(Cards, ANewCarHasNoPaintOnItsThreeChannels) {
    EXPECT_EQ(InventoryCarData("v_str#3", 1).GetColorIds(), std::vector<std::string>(3));
}

// The look-ups differ in how they treat an unknown id: car data falls back to a certain car,
// FindCard gives null, GetChest throws, and the look-ups by stat id give a general id or an empty
// name. Callers have to know which of these to expect.
TEST(Catalog, UnknownIdsHaveAStandInOrNone) {
    EXPECT_EQ(MasterCatalog::GetCarAssetData("v_none#1").Id, "v_str#6");
    EXPECT_EQ(MasterCatalog::FindCard("v_none#1"), nullptr);
    EXPECT_THROW(MasterCatalog::GetChest("none"), std::out_of_range);
    EXPECT_EQ(MasterCatalog::GetCarIdByStatId("none"), "anycar");
    EXPECT_EQ(MasterCatalog::GetLeagueIdByStatId("none"), "anyleague");
    EXPECT_EQ(MasterCatalog::GetCarOrLeagueNameByStatId("none"), "");
    EXPECT_EQ(MasterCatalog::GetCarIdByStatId("TsubameStats"), "v_str#3");
}

TEST(Catalog, ACosmeticIsFoundButDoesntCountAsACard) {
    const CardAssetData* card = MasterCatalog::FindCard("col#1");
    ASSERT_NE(card, nullptr);
    EXPECT_EQ(card->Type, CarPartType::Cosmetic);
    EXPECT_EQ(card->Name(), "col#1");
    // A result from FindCard therefore doesn't mean that CardExists is true.
    EXPECT_FALSE(MasterCatalog::CardExists("col#1"));
}

TEST(Catalog, OpponentNamesDifferAndFollowTheirGenerator) {
    // Two generators with the same seed must lead to the same list, so the names may depend on
    // nothing else that is random.
    Random one(5), same(5);
    const std::vector<std::string> names = MasterCatalog::GetOpponentNames(20, one);
    EXPECT_EQ(names, MasterCatalog::GetOpponentNames(20, same));
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), 20u);
    // Names are only expected to differ while there are enough of them. A longer list is still
    // filled to the wanted length.
    EXPECT_EQ(MasterCatalog::GetOpponentNames(1000, one).size(), 1000u) << "some names come again";
}

TEST(Catalog, RewardIcons) {
    EXPECT_EQ(MasterCatalog::GetRewardIcon("HC", RewardType::Currency), "gem");
    EXPECT_EQ(MasterCatalog::GetRewardIcon("whatever", RewardType::Part),
              MasterCatalog::GetRarity(RarityId::Common).CardIconMystery);
    // The first of 100 places belongs to the best tier, number 0.
    EXPECT_EQ(MasterCatalog::GetEventPlacementIconByPosition(0, 100), MasterCatalog::GetEventPlacementIconByTier(0));
}

TEST(Sprites, LookUpsFallBackToTheFirst) {
    SpriteCatalog sprites;
    sprites.Avatars = {"a", "b"};
    // The longer code stands first on purpose: "gb" has to match a whole code, not just its
    // beginning, and in any case of letters.
    sprites.FlagSprites = {"flag_GBX", "flag_GB"};
    sprites.TeamEmblems = {"x", "y"};
    sprites.BoardTierIcons = {"low", "high"};
    sprites.SoftCurrencyIcon = "coin";
    EXPECT_EQ(sprites.GetPlayerAvatar("b"), "b");
    EXPECT_EQ(sprites.GetPlayerAvatar(""), "a");
    EXPECT_EQ(sprites.GetPlayerFlag("gb"), "flag_GB");
    EXPECT_EQ(sprites.GetPlayerFlag(""), "flag_GBX");
    EXPECT_EQ(sprites.GetTeamEmblem("z"), "x");
    // Unlike GetTeamEmblem, the index tells an unknown emblem (-1) from one that isn't set (0).
    EXPECT_EQ(sprites.GetTeamEmblemIndex("z"), -1);
    EXPECT_EQ(sprites.GetTeamEmblemIndex(""), 0);
    EXPECT_EQ(sprites.GetCurrencyIconSprite("CC"), "coin") << "a currency without an icon of its own";
    // Tiers outside the list are moved to its nearest end.
    EXPECT_EQ(sprites.GetBoardTierIcon(-3), "low");
    EXPECT_EQ(sprites.GetBoardTierIcon(9), "high");
}

TEST(Paints, AreFoundByIdAndColour) {
    CustomizationCatalog catalog;
    ColorAssetData red;
    red.Id = "red#1";
    red.Color = {1, 0, 0, 1};
    catalog.AllColors = {red};
    // Paints are drawn with repetition, so three can come from a catalog of one.
    EXPECT_EQ(catalog.GetRandomColors(3), (std::vector<std::string>{"red#1", "red#1", "red#1"}));
    // Colours are compared with a small tolerance, since their parts are floating-point numbers.
    EXPECT_EQ(catalog.FindColorIdWithColor({1, 0.00001f, 0, 1}), "red#1");
    EXPECT_EQ(catalog.FindColorIdWithColor({0, 1, 0, 1}), "");
    EXPECT_EQ(catalog.GetCustomization("none"), nullptr);
}

TEST(Skins, TheLastOfSeveralIsNeverDrawn) {
    SplatMapManager skins;
    // An empty collection gives an empty name instead of failing.
    EXPECT_EQ(skins.GetRandomSplatMap(), "");
    skins.SplatMapAssetBundle = {{"a", {}}, {"b", {}}, {"c", {}}};
    std::set<std::string> drawn;
    // With 200 draws it is practically impossible that a skin which can be drawn doesn't turn up,
    // so the set shows both what comes and what never does.
    for (int i = 0; i < 200; ++i) drawn.insert(skins.GetRandomSplatMap());
    EXPECT_EQ(drawn, (std::set<std::string>{"a", "b"})) << "rivals leave the last one to the players";
}

}  // namespace
}  // namespace vexa
