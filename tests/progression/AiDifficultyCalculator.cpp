#include "progression/AiDifficultyCalculator.h"

#include <gtest/gtest.h>

#include "backend/GameConfig.h"

using namespace vexa;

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
    // Without a cup win the rate counts as 0.2, which leaves a factor of 0.4.
    const std::pair<int, float> cases[] = {
        {0, 0.44f}, {1, 0.44f}, {3, 0.4f * 1.331f}, {-1, 0.4f / 1.44f}, {-2, 0.4f / 2.0736f}};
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

TEST_F(DifficultyTest, IsTriedOutWithFixedValues) {
    const ParsedJson file = ParseJson(R"({"Debug": true, "DebugWinRate": 0.8, "DebugWinStreak": 2,
                                          "DebugStreakType": "Lose", "DebugIAPBought": true, "IAPAdjustStrength": -0.1})");
    Problems problems;
    auto calculator = FromJson<AiDifficultyCalculator>(file.Value, &problems);
    EXPECT_EQ(problems, Problems());
    EXPECT_NEAR(calculator.DifficultyMultiplier(7), 0.9f / 2.0736f, 1e-4f);
}

TEST_F(DifficultyTest, APurchaseHelpsForSomeCups) {
    AiDifficultyCalculator calculator;
    calculator.SetIAPBuyAdjust(2);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.35f, 1e-5f);
    EXPECT_EQ(calculator.SetCupResult(StreakType::Win, 3), 4);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.35f, 1e-5f);
    EXPECT_EQ(calculator.SetCupResult(StreakType::Lose, 4), 3);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.4f, 1e-5f);
}
