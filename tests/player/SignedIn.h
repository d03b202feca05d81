#pragma once

#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "core/values/TimeUtils.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/record/UIUpdateManager.h"

namespace vexa {

// A player who has just signed in, with the shipped configuration.
class SignedIn : public testing::Test {
protected:
    void SetUp() override {
        Time::DriveByHand(1'700'000'000);
        TimeUtils::SaveServerTime(1'700'000'000);
        Problems problems;
        GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
        Player = std::make_shared<PlayerData>();
        PlayerData::Self = Player;
        Player->Progression.Level = 1;
        Player->PlayerStatistics = StatsManager::Instance().Initialize("", nullptr);  // fresh, no daily objectives
        PlayerWalletManager::Instance().Initialize(Player->Wallet);
        UIUpdateManager::Instance().Initialize();
    }
    void TearDown() override {
        PlayerData::Self.reset();
        GameConfig::BuildGeneral = {};  // its factors would change the cars that later tests drive
        World::Instance().Clear();
    }

    // The amount of a statistic.
    float Counted(const char* id) { return StatsManager::Instance().StatDictionary.at(id)->Amount; }

    std::shared_ptr<PlayerData> Player;
};

}  // namespace vexa
