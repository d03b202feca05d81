#include "progression/AiDifficultyCalculator.h"

#include <gtest/gtest.h>

#include "backend/GameConfig.h"

using namespace vexa;

// The factor for opponents grows by 10 % with each won cup, and is divided twice by 1.2 with each lost one.
struct DifficultyTest : testing::Test {
    std::vector<LeagueDifficultyChangeValues> Earlier = GameConfig::CupScoreConfig.LeagueDifficultyChangeValues;
    void SetUp() override {
        LeagueDifficultyChangeValues steps;
        steps.WinStepPower = 1;
        steps.WinStepMultiplier = 0.1f;
        steps.LoseStepPower = -2;
        steps.LoseStepMultiplier = 0.2f;
        GameConfig::CupScoreConfig.LeagueDifficultyChangeValues = {steps};
    }
    void TearDown() override { GameConfig::CupScoreConfig.LeagueDifficultyChangeValues = Earlier; }
};

TEST_F(DifficultyTest, GrowsWithWinsAndShrinksWithLosses) {
    AiDifficultyCalculator calculator;
    // The factor without a streak. Before the first win, the win rate counts as 0.2. At 0.8 the factor would be 1.
    constexpr float beforeFirstWin = 1 + 0.2f - 0.8f;
    const std::pair<int, float> cases[] = {{0, beforeFirstWin * 1.1f},  // counts as one win
                                           {1, beforeFirstWin * 1.1f},
                                           {3, beforeFirstWin * 1.1f * 1.1f * 1.1f},
                                           {-1, beforeFirstWin / (1.2f * 1.2f)},
                                           {-2, beforeFirstWin / (1.2f * 1.2f * 1.2f * 1.2f)}};
    for (const auto& [streak, factor] : cases)
        EXPECT_NEAR(calculator.DifficultyMultiplier(streak), factor, 1e-4f) << streak;
}

TEST_F(DifficultyTest, ALongStreakStopsAtTheLimits) {
    auto& limits = GameConfig::CupScoreConfig.LeagueDifficultyChangeValues.front();
    limits.MinimumValue = 0.3f;
    limits.MaximumValue = 2;
    AiDifficultyCalculator calculator;
    EXPECT_FLOAT_EQ(calculator.LimitedMultiplier(3), calculator.DifficultyMultiplier(3));
    EXPECT_FLOAT_EQ(calculator.LimitedMultiplier(1000), 2);
    EXPECT_FLOAT_EQ(calculator.LimitedMultiplier(-1000), 0.3f);
}

// With "Debug", the values of the file count instead of the player's: two lost cups, and a win rate of 0.8 less the 0.1
// that a purchase takes away.
TEST_F(DifficultyTest, IsTriedOutWithFixedValues) {
    const ParsedJson file = ParseJson(R"({"Debug": true, "DebugWinRate": 0.8, "DebugWinStreak": 2,
                                          "DebugStreakType": "Lose", "DebugIAPBought": true, "IAPAdjustStrength": -0.1})");
    Problems problems;
    auto calculator = FromJson<AiDifficultyCalculator>(file.Value, &problems);
    EXPECT_EQ(problems, Problems());
    constexpr float withoutStreak = 1 + (0.8f - 0.1f) - 0.8f;
    EXPECT_NEAR(calculator.DifficultyMultiplier(7), withoutStreak / (1.2f * 1.2f * 1.2f * 1.2f), 1e-4f);
}

TEST_F(DifficultyTest, APurchaseHelpsForSomeCups) {
    AiDifficultyCalculator calculator;
    // The factors without a streak. A purchase takes 0.05 from the win rate. Apart from that, the rate stays 0.2:
    // it comes from the player's statistics, which SetCupResult doesn't change.
    constexpr float usual = 1 + 0.2f - 0.8f, easier = usual - 0.05f;
    calculator.SetIAPBuyAdjust(/*cups=*/2);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), easier, 1e-5f);
    // A streak is the number of won cups less the lost ones.
    EXPECT_EQ(calculator.SetCupResult(StreakType::Win, /*streak=*/3), 4);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), easier, 1e-5f);
    EXPECT_EQ(calculator.SetCupResult(StreakType::Lose, /*streak=*/4), 3);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), usual, 1e-5f);
}
