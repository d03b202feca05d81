/*
 * Checks the arithmetic and the reading of data behind cards, car parts and skins against small
 * examples worked out by hand. The tests are independent of each other and run without a signed-in
 * player. Some of them touch things that outlive a test, namely the global configuration, a
 * temporary file and a preference, and they restore or remove these at their end.
 */
#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "spare/gamedata/CarCustomizationManager.h"
#include "spare/gamedata/CarPartValueCalculator.h"
#include "spare/gamedata/CardData.h"
#include "spare/gamedata/RollDice.h"
#include "spare/vehicle/CarPartStatsData.h"

namespace vexa {
namespace {

TEST(Dice, AModifierIsAddedToEachDie) {
    const std::vector<int> dice = RollDice(/*diceCount=*/3, /*sidesPerDie=*/6, /*modifier=*/4);
    ASSERT_EQ(dice.size(), 4u);
    EXPECT_EQ(dice[0], dice[1] + dice[2] + dice[3]) << "the first number is the sum of the three dice";
    // A die shows at least 1, so with the modifier each number is at least 5. If 4 were added to
    // the sum alone, a low roll would fail here.
    for (std::size_t i = 1; i < dice.size(); ++i) EXPECT_GE(dice[i], 1 + 4);
}

TEST(Tables, RowsOfCardValuesAreRead) {
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "skidmoor-cards.csv";
    Files::Write(file, "Id,Type,Rarity,MaxLevel,Increase,Speed,Acceleration,Handling,Boost\n");
    EXPECT_TRUE(ImportCardData::FromFile(file).empty());
    // The first line is skipped whatever it says, and so is the row of bare commas. Of three
    // lines, one card is left.
    Files::Write(file, "header\n,,,\nv_str#1,Car,Rare,10,0.1,100,110.5,120,130\n");
    const auto rows = ImportCardData::FromFile(file);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].AccelerationBase, 110.5f);
    // A level that isn't a number stops the import with an exception; the row is neither dropped
    // nor read as 0.
    Files::Write(file, "header\nv_str#1,Car,Rare,ten,0.1,100,110,120,130\n");
    EXPECT_THROW(ImportCardData::FromFile(file), std::runtime_error);
    std::filesystem::remove(file);
}

TEST(Tables, ACardIsLockedForAPlayerWithTooFewTrophies) {
    CardData card;
    card.UnlockType = UnlockType::League;
    EXPECT_FALSE(card.IsUnlocked()) << "the card names no league in which the player could have trophies";
    // The card asks for no trophies until UnlockTrophies is set, so even a player without any has
    // it. With 5, the same player falls short.
    card.UnlockType = UnlockType::Career;
    EXPECT_TRUE(card.IsUnlocked());
    card.UnlockTrophies = 5;
    EXPECT_FALSE(card.IsUnlocked()) << "without a signed-in player there are no trophies";
}

TEST(Looks, AnAuthoredSkinIsReadWithItsColours) {
    const char* text = R"({ "Id": "skin_band", "CarSplatmap": "band", "DefaultColorChannelGreen": "#00FF00" })";
    const auto skin = FromJson<SplatmapAssetData>(ParseJson(text).Value);
    // The name isn't part of the JSON but is looked up by a key that ends in the Id.
    EXPECT_EQ(skin.Name(), Localization::Translate("Card/Part/Name/skin_band"));
    EXPECT_EQ(skin.CarSplatmap, "band");
    // The text gives three channels, and the alpha it leaves out becomes 1.
    EXPECT_EQ(skin.DefaultColorChannelGreen, (Color{0, 1, 0, 1}));
}

TEST(Parts, ValuesFollowTheConfiguration) {
    CarPartValueCalculatorConfigDTO& config = GameConfig::CarPartValueCalculatorConfig;
    // The configuration is global, so this copy is put back in the last line. The checks in
    // between are EXPECTs, which go on after a failure; a failed ASSERT would leave the test
    // before that line.
    const CarPartValueCalculatorConfigDTO kept = config;
    config.PartLevelUpExp = 10;
    config.PartLevelUpRarityMultiplier = {1.5f};
    // Experience grows with the part's league. There are two exceptions: a part of true tier 3 counts as one of the
    // next league, and a part of true tier 5 as one of the league before. The true tier is the part's tier, when the
    // tiers of all qualities are counted in one row.
    constexpr int league = 2, common = 0;
    // The factors are multiplier, experience and league. League 2 counts as 3 here, which gives
    // 45, and as 1 in the next line, which gives 15.
    EXPECT_EQ(CarPartValueCalculator::CalculateExpGainedLevelUp(league, /*trueTier=*/3, common), 1.5f * 10 * 3);
    EXPECT_EQ(CarPartValueCalculator::CalculateExpGainedLevelUp(league, /*trueTier=*/5, common), 1.5f * 10 * 1);

    config.PredeterminedLevelExpRequirements = {0, 100, 300};
    config.ConstantExpRequirementLevelThreshold = 0;  // there are no levels beyond these three
    // No experience gives level 1, and 101 is past the second entry, 100, but not the third. A
    // million is still level 3, since the table ends there.
    EXPECT_EQ(CarPartValueCalculator::CalculatePlayerLevel(0), 1);
    EXPECT_EQ(CarPartValueCalculator::CalculatePlayerLevel(101), 2);
    EXPECT_EQ(CarPartValueCalculator::CalculatePlayerLevel(1e6f), 3);

    // Quality and tier count from 0 but the level from 1, so quality 1, tier 2 and level 4 give 15
    // + 10 + 3 = 28.
    config.LevelsPerTier = {5, 5};
    config.PartTierAmount = 3;
    // The true level counts all levels below the part's own: three tiers of the quality before, two tiers of this
    // quality, and three levels of this tier.
    EXPECT_EQ(CarPartValueCalculator::CalculateTrueLevel(/*partQualityIndex=*/1, /*partTier=*/2, /*partLevel=*/4),
              3 * 5 + 2 * 5 + 3);
    config = kept;
}

TEST(Looks, AreStoredInThePreferences) {
    Preferences::Delete("CAR_CUSTOMIZATION_SETUPS");
    CarCustomizationManager looks;
    looks.CarCustomizationSetups = {{"v_str#1", "skin_band", {1, 2, 3}}};
    looks.SaveSetupsToPrefs();
    EXPECT_EQ(Preferences::GetString("CAR_CUSTOMIZATION_SETUPS"),
              R"([{"CI":"v_str#1","SI":"skin_band","C":{"R":1,"G":2,"B":3}}])");
    // The second manager shares nothing with the first but the preference, so what it holds after
    // Init was read from the stored text.
    CarCustomizationManager again;
    again.Init();
    ASSERT_EQ(again.CarCustomizationSetups.size(), 1u);
    EXPECT_EQ(again.CarCustomizationSetups[0].Colors.Blue, 3);
    Preferences::Set("CAR_CUSTOMIZATION_SETUPS", "damaged");
    again.Init();
    EXPECT_EQ(again.CarCustomizationSetups.size(), 1u) << "a damaged text changes nothing";
    Preferences::Delete("CAR_CUSTOMIZATION_SETUPS");
}

TEST(Tuning, PartStatsSpreadOverTheirTable) {
    CarPartStatsData stats;
    stats.TierWeight = stats.LeagueWeight = {1};
    // Two equal weights split the way from MinStat to MaxStat in halves, so the first level lies
    // at the mean of both and the second at MaxStat.
    stats.LevelWeight = {1, 1};
    stats.MaxLevelPerTierOnLeague = {2};
    const std::vector<PartStatsData> table = stats.GeneratePartStatsValues();
    ASSERT_EQ(table.size(), 3u) << "the lowest value, and one for each of the two levels";
    EXPECT_FLOAT_EQ(table[1].Value, (stats.MinStat + stats.MaxStat) / 2);
    EXPECT_FLOAT_EQ(table[2].Value, stats.MaxStat);
    EXPECT_EQ(table[2].PowerLevel, stats.PowerLevelMaxStat);
}

TEST(Tuning, ABetterDrivetrainTurnsQuicker) {
    constexpr float fastest = 5, slowest = 2;
    // No part at all and a part of the default quality at level 1 both stand at the lower end of
    // the scale.
    EXPECT_EQ(CalculateTurningSpeed(nullptr, fastest, slowest), slowest);
    CarPartData part;
    part.Level = 1;
    EXPECT_EQ(CalculateTurningSpeed(&part, fastest, slowest), slowest);
    part.PartQuality = PartQuality::Chrome;
    // Three of six qualities lie below, so the speed is 2 + 3/6 * (5 - 2) = 3.5.
    EXPECT_FLOAT_EQ(CalculateTurningSpeed(&part, fastest, slowest), (fastest + slowest) / 2)
        << "half of the six qualities lie below chrome";
}

}  // namespace
}  // namespace vexa
