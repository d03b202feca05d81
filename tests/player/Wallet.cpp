#include "core/values/Gval.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

class WalletTest : public SignedIn {
protected:
    PlayerWalletManager& Manager = PlayerWalletManager::Instance();
    int Balance(const char* id) { return Manager.GetCurrencyById(id).Amount; }
};

TEST_F(WalletTest, BalancesNeverGoBelowZero) {
    Manager.IncrementBy("SC", 30, false);
    EXPECT_THROW(Manager.DecrementBy("SC", 31, false), std::runtime_error);
    EXPECT_EQ(Balance("SC"), 30);
    Manager.DecrementBy("SC", -30, false);
    EXPECT_EQ(Balance("SC"), 0);
    EXPECT_THROW(Manager.IncrementBy("SC", -1, false), std::runtime_error);
}

TEST_F(WalletTest, AnyCurrencyCanBeAskedFor) {
    EXPECT_FALSE(Manager.CanAfford("ET", 1));
    EXPECT_EQ(Player->Wallet.Currencies.back().Id, "ET");
    EXPECT_TRUE(Manager.CanAfford("AD", 1000000));
}

TEST_F(WalletTest, CoinsAndGemsAreCountedApart) {
    Manager.IncrementBy("HC", 50, false);
    Manager.IncrementBy("SC", 20, false);
    Manager.DecrementBy("SC", 5, false);
    EXPECT_EQ(Counted("GemsEarned"), 50);
    EXPECT_EQ(Counted("CoinsEarned"), 20);
    EXPECT_EQ(Counted("CoinsSpent"), 5);
}

TEST_F(WalletTest, OnlyGeneratedPointsCanBeBanked) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    Player->Progression.CareerTrophies = Gval::trophiesWithFullTank;
    box.SilverChestPoints = 95;
    box.UnclaimedChestPoints = 40;
    Manager.AddLootBoxPoints(60, LootBoxType::Silver);
    EXPECT_EQ(box.SilverChestPoints, 35);
    EXPECT_EQ(box.SilverChestsUnlocked, 1);
    EXPECT_EQ(box.UnclaimedChestPoints, 0);
    EXPECT_EQ(Counted("DropChestsEarned"), 1);
    Manager.AddLootBoxPoints(17, LootBoxType::Gold);
    EXPECT_EQ(box.GoldChestsUnlocked, 2);
    EXPECT_EQ(box.GoldChestPoints, 1);
}

TEST_F(WalletTest, PointsAndLeagueChestsComeWithTime) {
    LootBoxData box;
    box.UnclaimedChestPoints = 0;
    box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime() - 10000;
    const int last = box.LastUnclaimedChestPointGenerationTime;
    PlayerWalletManager::GenerateUnclaimedChestPoints(box);
    EXPECT_EQ(box.UnclaimedChestPoints, 40);
    EXPECT_EQ(box.LastUnclaimedChestPointGenerationTime, last + 8640);
    PlayerWalletManager::GenerateUnclaimedChestPoints(box);
    EXPECT_EQ(box.UnclaimedChestPoints, 40);
    box.UnclaimedChestPoints = 190;
    PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(box);
    EXPECT_EQ(box.UnclaimedChestPoints, 200);

    const int before = TimeUtils::CurrentTime() - 100000;
    box.LastLeagueLootboxGenerationTime = {before};
    box.LeagueLootboxAvailable = {false};
    box.LeagueLootboxCarId = {""};
    PlayerWalletManager::GenerateLeagueLootboxes(box, {});
    EXPECT_FALSE(box.LeagueLootboxAvailable[0]);
    PlayerWalletManager::GenerateLeagueLootboxes(box, {std::make_shared<InventoryCarData>("v_str#3", 1)});
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#3");
    EXPECT_EQ(box.LastLeagueLootboxGenerationTime[0], before + 86400);
}

TEST_F(WalletTest, FillsWhileTheGameRuns) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    Player->Progression.CareerTrophies = Gval::trophiesWithFullTank;
    Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#3", 1)};
    box.UnclaimedChestPoints = 0;
    box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime();
    box.LastLeagueLootboxGenerationTime[0] = TimeUtils::CurrentTime();
    World::Instance().Frame(4319);
    EXPECT_EQ(box.UnclaimedChestPoints, 0);
    World::Instance().Frame(1);
    EXPECT_EQ(box.UnclaimedChestPoints, 20);
    World::Instance().Frame(43200);
    EXPECT_EQ(box.UnclaimedChestPoints, 200);
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
}

TEST_F(WalletTest, ANewcomersPointsAreAlwaysThere) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    const struct {
        int Trophies, Points;
    } cases[] = {{Gval::trophiesWithFullTank, 20}, {Gval::trophiesWithFullTank - 1, 200}};
    for (const auto& [trophies, points] : cases) {
        Player->Progression.CareerTrophies = trophies;
        box.UnclaimedChestPoints = 20;
        box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime();
        World::Instance().Frame(1);
        EXPECT_EQ(box.UnclaimedChestPoints, points) << trophies;
    }
}

TEST_F(WalletTest, NobodyWaitsForAClockThatOnceRanAhead) {
    static constexpr int Years = 5 * 365 * 86400;
    const int now = TimeUtils::CurrentTime();
    LootBoxData box;
    box.UnclaimedChestPoints = 0;
    box.LastUnclaimedChestPointGenerationTime = now + Years;
    box.LastLeagueLootboxGenerationTime = {now + Years};
    box.LeagueLootboxAvailable = {false};
    box.LeagueLootboxCarId = {""};
    const std::vector cars = {std::make_shared<InventoryCarData>("v_str#3", 1)};
    const auto fill = [&] {
        PlayerWalletManager::GenerateUnclaimedChestPoints(box);
        PlayerWalletManager::GenerateLeagueLootboxes(box, cars);
    };
    fill();
    TimeUtils::SaveServerTime(now + 43200);
    fill();
    EXPECT_EQ(box.UnclaimedChestPoints, 200);
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
}

TEST_F(WalletTest, TheFreeChestOpensAfterItsTime) {
    Manager.FreeChestIsReady();
    EXPECT_TRUE(Manager.FreeChestIsReady());
    Manager.ResetFreeLootBox();
    EXPECT_FALSE(Manager.FreeChestIsReady());
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + Player->Wallet.FreeLootBox.BaseData().BoxUnlockTime);
    EXPECT_TRUE(Manager.FreeChestIsReady());
}

TEST_F(WalletTest, AChestsStateFollowsWhatItIs) {
    using enum LootChestStates;
    EXPECT_EQ(LootChestData("a", ChestTypes::Tutorial, 5, Tutorial).State(), Tutorial);
    EXPECT_EQ(LootChestData("a", ChestTypes::Premium, 5, Premium).State(), Premium);
    EXPECT_EQ(LootChestData("a", ChestTypes::Premium, Ready).State(), Ready);
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, Unlocking).State(), Idle);
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, TimeUtils::CurrentTime() + 5, Idle).State(), Unlocking);
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, TimeUtils::CurrentTime() - 5, Idle).State(), Ready);
}

class Display : public SignedIn {
protected:
    UIUpdateManager& Shown = UIUpdateManager::Instance();
    PlayerWalletManager& Manager = PlayerWalletManager::Instance();
    std::vector<CurrencyIncreasedEvent> Gains;
    void Listen() {
        Shown.UpdateEvents().AddListener<CurrencyIncreasedEvent>(
            this, [this](const CurrencyIncreasedEvent& event) { Gains.push_back(event); });
    }
    void NextFrame() {
        World::Instance().Frame(0.02f);
        World::Instance().Frame(0.02f);
    }
};

TEST_F(Display, GainsWaitForAScreenAndComeTogether) {
    Manager.IncrementBy("SC", 50, false, "", "", true);
    Manager.IncrementBy("SC", 70, false);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 0);
    Listen();
    Shown.CheckForAllUpdates();
    NextFrame();
    ASSERT_EQ(Gains.size(), 1u);
    EXPECT_EQ(Gains[0].ChangedAmount, 120);
    EXPECT_FALSE(Gains[0].Explosion);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 120);
}

TEST_F(Display, WhatLiesInACrateIsCountedWhenItHasBeenSeen) {
    Listen();
    Shown.HoldCurrencies();
    Manager.IncrementBy("SC", 450, false);
    NextFrame();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 0);
    Shown.CheckForAllUpdates();
    Manager.IncrementBy("SC", 1, false);
    NextFrame();
    EXPECT_EQ(Gains.size(), 2u);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 451);
}

TEST_F(Display, WhatWaitedIsCountedOnceWhenTheGameStartsAgain) {
    Player->Progression.CareerTrophies = 475;
    Shown.AddTrophiesUpdate(45);
    Manager.IncrementBy("SC", 70, false);
    Shown.Initialize();
    Listen();
    Shown.CheckForAllUpdates();
    NextFrame();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedTrophies(), 475);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
}

TEST_F(Display, ASpendInBetweenIsNeverCountedAgain) {
    Manager.IncrementBy("SC", 120, false);
    Manager.DecrementBy("SC", 50, false);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
    Listen();
    Shown.CheckForAllUpdates();
    NextFrame();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
}

TEST_F(Display, LostTrophiesSendNothing) {
    int told = 0;
    Shown.AddTrophiesUpdate(-5);
    Shown.UpdateEvents().AddListener<CareerTrophyUpdateEvent>(this, [&](const CareerTrophyUpdateEvent&) { ++told; });
    Shown.CheckForAllUpdates();
    NextFrame();
    EXPECT_EQ(told, 0);
}

TEST_F(Display, ExperienceWaitsForItsOwnCheck) {
    Shown.AddExperienceUpdate(290, 3, 0.2f, true, 2);
    std::vector<ExperienceUpdateEvent> events;
    Shown.UpdateEvents().AddListener<ExperienceUpdateEvent>(
        this, [&](const ExperienceUpdateEvent& event) { events.push_back(event); });
    Shown.CheckForAllUpdates();
    NextFrame();
    EXPECT_TRUE(events.empty());
    Shown.CheckExperienceUpdates();
    NextFrame();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].PreviousLvl, 1);
}

}  // namespace
}  // namespace vexa
