#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "spare/services/BonusOffer.h"
#include "spare/services/RewardData.h"

namespace vexa {

TEST(PopUpUnlockNotification, ListsUnlocksARowEach) {
    auto& manager = Object::Create("Popups").Add<PopUpManager>();
    auto content = std::make_shared<PopUpUnlockNotificationContent>();
    content->RewardData.NewCars = {BaseCar::Pico, BaseCar::Badger};
    content->RewardData.NewThemes = {ThemeInfo::Moon};
    ASSERT_TRUE(manager.Show<PopUpUnlockNotification>(content));
    std::vector<std::string> rows;
    for (auto* row : manager.ActivePopup()->Owner().GetAllInChildren<PopUpUnlockNotificationItem>())
        rows.push_back(row->RewardDescription->Value);
    EXPECT_EQ(rows, (std::vector<std::string>{"Pico", "Badger", "Moon tracks"}));
    World::Instance().Clear();
}

TEST(BonusOffer, TheDeviceRemembersTheLastOne) {
    TimeUtils::SaveServerTime(1'700'000'000);
    BonusOffer().ResetAdTimers();
    EXPECT_GE(BonusOffer().LastBonusRewardAdPlayed(), 1'700'000'000);
    GameConfig::RemoteSettings = {{"BonusOfferCooldownInSeconds", 60}};
    EXPECT_EQ(BonusOffer().BonusOfferAdCooldown, 120);
    EnvironmentSettings::Active().IsProduction = true;
    EXPECT_EQ(BonusOffer().BonusOfferAdCooldown, 60);
    EnvironmentSettings::Active().IsProduction = false;
    GameConfig::RemoteSettings.clear();
    Preferences::Delete("LastBonusOfferClaimed");
}

TEST(RewardManager, HasABusOfItsOwn) {
    EXPECT_EQ(RewardManager::Instance(), nullptr);
    auto& manager = Object::Create("Rewards").Add<RewardManager>();
    EXPECT_EQ(RewardManager::Instance(), &manager);
    EXPECT_EQ(&manager.EventManager(), &manager.EventManager());
    World::Instance().Clear();
}

}  // namespace vexa
