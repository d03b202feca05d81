#include "backend/GameConfig.h"
#include "career/events/EventTickets.h"
#include "core/values/Gval.h"
#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "progression/days/LoginDays.h"
#include "services/AppStore.h"
#include "store/HotOfferController.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"
#include "store/crates/ChestPointTank.h"
#include "tests/player/SignedIn.h"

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
    StoreManager::Instance().GetLocalStore();
    TimeUtils::SaveServerTime(Today + TimeUtils::DAY_AS_SECONDS);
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
    TimeUtils::SaveServerTime(Today + TimeUtils::DAY_AS_SECONDS);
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
    EXPECT_TRUE(LocalAppStore().TakePayment("gems_small", /*delay=*/0));
    TimeUtils::SaveServerTime(Today);
    EXPECT_EQ(LocalAppStore().Unfinished().size(), 1u);
}

// The week begins with the purchase, except in two cases:
// - The purchase was made by a wrong clock. Then the week begins when the game first starts with the right one.
// - The clock is set back to a time before the purchase. Until it is right again, the week counts from the first start
//   with that clock.
TEST_F(WrongClock, AWeekOfVIPLastsAWeek) {
    constexpr std::int64_t Day = TimeUtils::DAY_AS_SECONDS, Year = 365 * Day;
    struct Start {
        std::int64_t At;  // from today
        bool IsVIP;
    };
    struct Case {
        const char* Name;  // where the clock stood, compared with the right time
        // What the clock showed at an earlier start of the game, and at the purchase: both from today.
        std::int64_t ShownBefore, Bought;
        std::vector<Start> Starts;  // of the game, after the purchase
    };
    const Case cases[] = {
        {"behind once", 0, 0, {{-10 * Day, true}, {6 * Day, true}, {7 * Day, false}}},
        {"behind twice", 0, 0, {{-Year, true}, {Day, true}, {-Day, true}, {6 * Day, true}, {7 * Day, false}}},
        {"ahead once", 0, 0, {{Year, false}, {6 * Day, true}, {7 * Day, false}}},
        {"bought ahead", 0, Year, {{0, true}, {6 * Day, true}, {7 * Day, false}, {30 * Day, false}}},
        {"behind for long", 0, 0, {{-Year, true}, {-Year + 8 * Day, false}, {-20 * Day, false}, {Day, true}}},
        // The clock had shown today before. So the game knows that the purchase has a wrong date, and the week begins
        // on day 1, when the clock is right again.
        {"bought behind", 0, -Year, {{Day, true}, {7 * Day, true}, {8 * Day, false}}},
        // Here, too, the clock had shown a later time before. But the game is started on day 7, and finds the week
        // over. So no new week begins when the clock shows that later time again.
        {"bought after it was ahead", Year, 0, {{6 * Day, true}, {7 * Day, false}, {Year, false}}},
    };
    for (const Case& each : cases) {
        for (const char* file : {"app-store.json", "app-store.json.copy"})
            std::filesystem::remove(Files::Data() / file);
        Preferences::DeleteAll();
        TimeUtils::SaveServerTime(Today + each.ShownBefore);
        // The purchase comes a day after the clock was set. The game must still know then what the clock showed before.
        TimeUtils::SaveServerTime(Today + each.Bought - Day);
        TimeUtils::SaveServerTime(Today + each.Bought);
        LocalAppStore store;
        ASSERT_TRUE(store.TakePayment(Purchaser::VIPProduct, /*delay=*/0));
        ASSERT_TRUE(store.Confirm(store.Unfinished().at(0).Transaction));
        for (const Start& start : each.Starts) {
            TimeUtils::SaveServerTime(Today + start.At);
            EXPECT_EQ(LocalAppStore().IsSubscribed(Purchaser::VIPProduct), start.IsVIP)
                << each.Name << ", day " << start.At / Day;
        }
    }
}

TEST_F(WrongClock, AStartWithAClockThatIsBehindChangesNothing) {
    TimeUtils::SaveServerTime(Today);
    Player->PlayerStatistics->AllTutorialsComplete.Completed = true;
    Player->PlayerStatistics->DaysPlayed.Amount = 2;
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    Player->RewardTracks->DailyObjectives->Tracks.front()->AddProgress(1);
    Player->RewardTracks->GetDailyRewardTrack("street").AddProgress(3);
    LootBoxData& box = Player->Wallet.LootBoxData;
    box.UnclaimedChestPoints = 0;
    box.LastUnclaimedChestPointGenerationTime = Today;
    box.LastLeagueLootboxGenerationTime = {Today};
    box.LeagueLootboxAvailable = {false};
    box.LeagueLootboxCarId = {""};
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    wallet.ResetFreeLootBox();
    wallet.SetCurrencyToValue({std::string(Gval::CURRENCY_TICKET), GameConfig::Economy.MaxFreeTicketsAmount});
    ASSERT_TRUE(EventTickets::Pay());
    auto& offers = Object::Create("Offers").Add<HotOfferController>();
    // Starts the game at that time. Returns all that depends on the clock.
    const auto start = [&](std::int64_t at) {
        TimeUtils::SaveServerTime(at);
        LoginDays::CountToday();
        Player->RewardTracks->DailyObjectives->RefreshTimeCheck();
        Player->RewardTracks->GetDailyRewardTrack("street").RefreshTimeCheck();
        PlayerWalletManager::GenerateUnclaimedChestPoints(box);
        PlayerWalletManager::GenerateLeagueLootboxes(box, Player->Inventory.CarDatas);
        EventTickets::Refresh();
        offers.Initialize();
        return Json::Object({{"Tracks", ToJson(Player->RewardTracks->Stored())},
                             {"Crates", ToJson(box)},
                             {"Free", wallet.FreeChestIsReady()},
                             {"Tickets", EventTickets::Count()},
                             {"Deals", ToJson(StoreManager::Instance().GetLocalStore().ProductSets.front())},
                             {"Offer", static_cast<int>(offers.ActiveType())}})
            .Text();
    };
    const std::string before = start(Today);
    ASSERT_EQ(offers.ActiveType(), HotOfferType::Starter);
    for (const int days : {2500, 365, 3, 1}) {
        EXPECT_EQ(start(Today - days * TimeUtils::DAY_AS_SECONDS), before) << days;
        EXPECT_EQ(start(Today), before) << days;
    }
}

}  // namespace
}  // namespace vexa
