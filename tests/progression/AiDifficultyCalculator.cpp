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
    // Without a cup win the rate counts as 0, which leaves a factor of 0.8.
    const std::pair<int, float> cases[] = {
        {0, 0.88f}, {1, 0.88f}, {3, 0.8f * 1.331f}, {-1, 0.8f / 1.44f}, {-2, 0.8f / 2.0736f}};
    for (const auto& [streak, factor] : cases)
        EXPECT_NEAR(calculator.DifficultyMultiplier(streak), factor, 1e-4f) << streak;
}

TEST_F(DifficultyTest, APurchaseHelpsForSomeCups) {
    AiDifficultyCalculator calculator;
    calculator.SetIAPBuyAdjust(2);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.75f, 1e-5f);
    EXPECT_EQ(calculator.SetCupResult(StreakType::Win, 3), 4);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.75f, 1e-5f);
    EXPECT_EQ(calculator.SetCupResult(StreakType::Lose, 4), 3);
    EXPECT_NEAR(calculator.DifficultyMultiplierIntensity(), 0.8f, 1e-5f);
}
