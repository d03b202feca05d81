#include "backend/GameConfig.h"
#include "career/events/EventTickets.h"
#include "core/values/Gval.h"
#include "engine/base/Preferences.h"
#include "services/AppStore.h"
#include "store/HotOfferController.h"
#include "store/StoreManager.h"
#include "store/crates/ChestPointTank.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

// The player's clock once ran ten years ahead, and was set right.
class WrongClock : public SignedIn {
protected:
    static constexpr std::int64_t Today = 1'700'000'000, Ahead = Today + 3650LL * TimeUtils::DAY_AS_SECONDS;

    void SetUp() override {
        SignedIn::SetUp();
        Preferences::DeleteAll();
        TimeUtils::SaveServerTime(Ahead);
    }
};

TEST_F(WrongClock, DealsComeEachDayAgain) {
    StoreManager::Instance().GetLocalStore();
    TimeUtils::SaveServerTime(Today);
    EXPECT_EQ(StoreManager::Instance().GetLocalStore().ProductSets.front().ExpirationTime,
              TimeUtils::GetNextResetServerTime());
}

TEST_F(WrongClock, TheTankIsRefuelledAgain) {
    ChestPointTank tank;
    tank.Load();
    for (int i = 0; i < Gval::chestPointAdsPerDay; ++i) tank.RefuelWithAd();
    EXPECT_EQ(tank.chestPointsAdsRemaining, 0);
    TimeUtils::SaveServerTime(Today);
    tank.Load();
    TimeUtils::SaveServerTime(Today + 2 * TimeUtils::DAY_AS_SECONDS);
    tank.GenerateChestPointAds();
    EXPECT_EQ(tank.chestPointsAdsRemaining, Gval::chestPointAdsPerDay);
}

TEST_F(WrongClock, AnOfferEnds) {
    Player->PlayerStatistics->AllTutorialsComplete.Completed = true;
    Player->PlayerStatistics->DaysPlayed.Amount = 2;
    auto& offers = Object::Create("Offers").Add<HotOfferController>();
    offers.Initialize();
    EXPECT_EQ(offers.ActiveType(), HotOfferType::Starter);
    TimeUtils::SaveServerTime(Today);
    offers.Initialize();
    EXPECT_EQ(offers.ActiveType(), HotOfferType::Starter);
    TimeUtils::SaveServerTime(Today + HotOfferController::OfferLasts);
    offers.Initialize();
    EXPECT_EQ(offers.ActiveType(), HotOfferType::None);
}

TEST_F(WrongClock, FreeTicketsComeBack) {
    PlayerWalletManager::Instance().SetCurrencyToValue(
        {std::string(Gval::CURRENCY_TICKET), GameConfig::Economy.MaxFreeTicketsAmount});
    ASSERT_TRUE(EventTickets::Pay());
    TimeUtils::SaveServerTime(Today);
    EXPECT_LE(EventTickets::NextIn(), GameConfig::Economy.TicketGainTime);
    TimeUtils::SaveServerTime(Today + TimeUtils::DAY_AS_SECONDS);
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), GameConfig::Economy.MaxFreeTicketsAmount);
}

TEST_F(WrongClock, WhatWasPaidArrives) {
    EXPECT_TRUE(LocalAppStore().TakePayment("gems_small", 0));
    TimeUtils::SaveServerTime(Today);
    EXPECT_EQ(LocalAppStore().Unfinished().size(), 1u);
}

}  // namespace
}  // namespace vexa
