#include "backend/GameConfig.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "backend/ContentVersionConstants.h"

using namespace vexa;

TEST(GameConfig, TheCareersRewardsFollowTheRulesOfItsRoad) {
    Problems problems;
    std::vector<std::string> files = GameConfig::Documents();
    // A career of 16 steps without rewards. These come from the rules in content/config/career-road.json.
    *std::ranges::find(files, "config/reward-tracks.json") = "../tests/backend/long-career.json";
    const ConfigDTO config = GameConfig::Load(files, problems);
    EXPECT_TRUE(problems.empty()) << problems.front();
    const auto& rewards = config.RewardTracks->front().TrackRewards;
    const std::vector<RewardDataDTO> first = {
        {"dcSilver", RewardType::Chest, 1}, {"v_str#1", RewardType::CardDrop, 10}, {"dcSilver", RewardType::Chest, 1},
        {"SC", RewardType::Currency, 200},  {"dcGold", RewardType::Chest, 1},      {"SC", RewardType::Currency, 300},
        {"dcSilver", RewardType::Chest, 1}, {"v_str#2", RewardType::CardDrop, 10}, {"dcSilver", RewardType::Chest, 1},
        {"dcGold", RewardType::Chest, 1},   {"dcSilver", RewardType::Chest, 1},    {"SC", RewardType::Currency, 600},
        {"dcSilver", RewardType::Chest, 1}, {"SC", RewardType::Currency, 700},     {"HC", RewardType::Currency, 60}};
    ASSERT_GE(rewards.size(), first.size());
    EXPECT_TRUE(Same(std::vector(rewards.begin(), rewards.begin() + std::ssize(first)), first));
    EXPECT_EQ(rewards.back().Rank, 1) << "the road ends with a rank";
}

TEST(GameConfig, LeavesOutLaterCupsAndKeepsValuesThatTheConfigLacks) {
    constexpr int latest = ContentVersionConstants::CupContentVersion;
    ConfigDTO config;
    config.CupsData.emplace().StreetCups = {
        {.ContentVersion = latest - 1}, {.ContentVersion = latest}, {.ContentVersion = latest + 1}};
    config.CupsData->Cups["of-its-own"] = {{.ContentVersion = latest + 1}, {.ContentVersion = 1}};
    config.LootBoxConfigGeneral.emplace().CoinBaseMultiplier = 1;
    GameConfig::RemoteSettings = {{"CoinBaseMultiplier", 2.5f}};
    GameConfig::ChestCycle.ChestList = {"earlier"};
    GameConfig::Initialize(config);
    GameConfig::RemoteSettings.clear();
    EXPECT_EQ(GameConfig::Cups.Cups.size(), 2u);
    EXPECT_EQ(GameConfig::Cups.Cups["of-its-own"].size(), 1u);
    EXPECT_EQ(GameConfig::Cups.Cups["street"].size(), 2u);
    EXPECT_EQ(GameConfig::LootBoxGeneralConfig.CoinBaseMultiplier, 2.5f) << "a remote setting counts more";
    EXPECT_EQ(GameConfig::ChestCycle.ChestList, std::vector<std::string>{"earlier"}) << "`config` has no ChestCycle";
}

TEST(GameConfig, RefusesAMissingDocument) {
    std::vector<std::string> files = GameConfig::Documents();
    files[3] = "config/nothing.json";  // which document is missing doesn't matter
    Problems problems;
    EXPECT_THROW(GameConfig::Load(files, problems), std::runtime_error);
}

TEST(Records, ReadListsOfListsAndEnumsGivenAsNumbers) {
    LeagueRewardsConfigDTO rewards;
    FromJson(ParseJson(R"({"RaceRewards":[[{"Id":"SC","Amount":5}],[{"Id":"HC","Amount":1}]]})").Value, rewards);
    ASSERT_EQ(rewards.RaceRewards.size(), 2u);
    EXPECT_EQ(rewards.RaceRewards[1][0].Id, "HC");
    const auto economy = FromJson<EconomyDTO>(ParseJson(R"({"NormalAdCycle":[1,2,0]})").Value);
    EXPECT_EQ(economy.NormalAdCycle,
              (std::vector{InterstitialType::ForcedAd, InterstitialType::RewardedAd, InterstitialType::None}));
}
