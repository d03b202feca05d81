/*
 * Checks the wallet: balances, chest points, chests that come with time, and the amounts shown on
 * screen. Changes go through PlayerWalletManager, which works on the signed-in player's wallet and
 * also counts them in the statistics. Time moves either by setting the server time or by running
 * frames of the world, which let the wallet do its regular work. The display tests follow the same
 * changes into UIUpdateManager, which holds gains back until a screen listens and asks for them.
 */
#include "core/values/Gval.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// The fixture has already tied the shared manager to this test's player, so balances start anew
// with each test.
class WalletTest : public SignedIn {
protected:
    PlayerWalletManager& Manager = PlayerWalletManager::Instance();
    int Balance(const char* id) { return Manager.GetCurrencyById(id).Amount; }
};

TEST_F(WalletTest, BalancesNeverGoBelowZero) {
    Manager.IncrementBy("SC", 30, SaveLater);
    EXPECT_THROW(Manager.DecrementBy("SC", 31, SaveLater), std::runtime_error);
    // A refused payment must leave the balance alone: 31 was too much, and all 30 are still there.
    EXPECT_EQ(Balance("SC"), 30);
    Manager.DecrementBy("SC", -30, SaveLater);
    EXPECT_EQ(Balance("SC"), 0) << "taking -30 is the same as taking 30";
    // The sign is ignored when taking but refused when giving, so a negative gain can't serve as a
    // hidden payment.
    EXPECT_THROW(Manager.IncrementBy("SC", -1, SaveLater), std::runtime_error);
}

TEST_F(WalletTest, AnyCurrencyCanBeAskedFor) {
    EXPECT_FALSE(Manager.CanAfford("ET", 1));
    EXPECT_EQ(Player->Wallet.Currencies.back().Id, "ET") << "the question adds an entry for a currency that has none";
    EXPECT_TRUE(Manager.CanAfford("AD", 1000000)) << "advertisements cost nothing";
}

TEST_F(WalletTest, CoinsAndGemsAreCountedApart) {
    Manager.IncrementBy("HC", 50, SaveLater);
    Manager.IncrementBy("SC", 20, SaveLater);
    Manager.DecrementBy("SC", 5, SaveLater);
    EXPECT_EQ(Counted("GemsEarned"), 50);
    // Earnings are a running total. The 5 coins spent are counted separately and don't lower the
    // 20.
    EXPECT_EQ(Counted("CoinsEarned"), 20);
    EXPECT_EQ(Counted("CoinsSpent"), 5);
}

TEST_F(WalletTest, OnlySilverPointsAreTakenFromTheTank) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    Player->Progression.CareerTrophies = Gval::trophiesWithFullTank;  // with fewer, the tank would always be full
    box.SilverChestPoints = 95;
    box.UnclaimedChestPoints = 40;
    // Asks for 60 points with 40 in the tank, so 40 are granted: 95 + 40 = 135, enough for one
    // silver chest, and the rest stays as progress.
    Manager.AddLootBoxPoints(60, LootBoxType::Silver);
    EXPECT_EQ(box.SilverChestPoints, 95 + 40 - Gval::chestPointsPerSilverChest) << "the tank held only 40";
    EXPECT_EQ(box.SilverChestsUnlocked, 1);
    EXPECT_EQ(box.UnclaimedChestPoints, 0);
    EXPECT_EQ(Counted("DropChestsEarned"), 1);
    // The tank is empty by now, yet gold points arrive in full: enough for two chests and one
    // point left over.
    Manager.AddLootBoxPoints(2 * Gval::silverChestOpensPerGoldChest + 1, LootBoxType::Gold);
    EXPECT_EQ(box.GoldChestsUnlocked, 2);
    EXPECT_EQ(box.GoldChestPoints, 1);
}

TEST_F(WalletTest, PointsAndLeagueChestsComeWithTime) {
    // The shipped rules; intervals in seconds.
    constexpr int pointsInterval = 4320, pointsEachTime = 20, chestCycle = 43200;
    LootBoxData box;
    box.UnclaimedChestPoints = 0;
    // 10000 = 2 * 4320 + 1360 seconds.
    box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime() - 10000;  // two intervals and a part of one
    const int last = box.LastUnclaimedChestPointGenerationTime;
    PlayerWalletManager::GenerateUnclaimedChestPoints(box);
    EXPECT_EQ(box.UnclaimedChestPoints, 2 * pointsEachTime);
    // The time moves on by whole intervals, 8640 seconds, and not to the present. The 1360 seconds
    // left over thus count towards the next points; setting the time to now would lose them.
    EXPECT_EQ(box.LastUnclaimedChestPointGenerationTime, last + 2 * pointsInterval);
    PlayerWalletManager::GenerateUnclaimedChestPoints(box);
    EXPECT_EQ(box.UnclaimedChestPoints, 2 * pointsEachTime) << "nothing comes twice";
    // Close enough to the limit that the gift for an advertisement would pass it; the surplus is
    // dropped.
    box.UnclaimedChestPoints = 190;
    PlayerWalletManager::GenerateUnclaimedChestPointsFromAd(box);
    EXPECT_EQ(box.UnclaimedChestPoints, Gval::maxChestPoints);

    const int before = TimeUtils::CurrentTime() - 100000;  // two cycles and a part of one
    // The three lists run in parallel, with one entry for each league, so they must have the same
    // length.
    box.LastLeagueLootboxGenerationTime = {before};
    box.LeagueLootboxAvailable = {false};
    box.LeagueLootboxCarId = {""};
    // This call must not use up the time that has passed, since the next one still has to grant
    // the chest from it.
    PlayerWalletManager::GenerateLeagueLootboxes(box, {});
    EXPECT_FALSE(box.LeagueLootboxAvailable[0]) << "a player without cars gets no chest";
    PlayerWalletManager::GenerateLeagueLootboxes(box, {std::make_shared<InventoryCarData>("v_str#3", 1)});
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#3");
    // 100000 seconds hold two cycles of 43200. A league holds one chest at a time, so both cycles
    // yield a single chest, but both are taken off the time.
    EXPECT_EQ(box.LastLeagueLootboxGenerationTime[0], before + 2 * chestCycle);
}

TEST_F(WalletTest, GetsPointsAndLeagueChestsWhileTheGameRuns) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    Player->Progression.CareerTrophies = Gval::trophiesWithFullTank;
    // Without a car no league chest would come, however long the game runs.
    Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#3", 1)};
    box.UnclaimedChestPoints = 0;
    box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime();
    box.LastLeagueLootboxGenerationTime[0] = TimeUtils::CurrentTime();
    // One second short of the interval nothing may come. The next frame completes it, which checks
    // the limit exactly.
    World::Instance().Frame(static_cast<float>(Gval::chestPointsGenerationInterval - 1));
    EXPECT_EQ(box.UnclaimedChestPoints, 0);
    World::Instance().Frame(1);
    EXPECT_EQ(box.UnclaimedChestPoints, Gval::chestPointsGeneratedPerInterval);
    // With the shipped rules a chest cycle holds ten intervals of points, more than the tank has
    // room for after the first 20.
    World::Instance().Frame(static_cast<float>(Gval::leagueChestCycleTime));
    EXPECT_EQ(box.UnclaimedChestPoints, Gval::maxChestPoints);
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
}

TEST_F(WalletTest, ANewcomersTankIsAlwaysFull) {
    LootBoxData& box = Player->Wallet.LootBoxData;
    // The two cases lie on either side of the limit: with exactly this many trophies the tank
    // keeps its 20 points, with one fewer it is filled.
    const struct {
        int Trophies, Points;
    } cases[] = {{Gval::trophiesWithFullTank, 20}, {Gval::trophiesWithFullTank - 1, Gval::maxChestPoints}};
    for (const auto& [trophies, points] : cases) {
        Player->Progression.CareerTrophies = trophies;
        box.UnclaimedChestPoints = 20;
        // No interval ends within the coming frame, so a change can come only from the rule for
        // newcomers.
        box.LastUnclaimedChestPointGenerationTime = TimeUtils::CurrentTime();
        World::Instance().Frame(1);
        EXPECT_EQ(box.UnclaimedChestPoints, points) << trophies;
    }
}

// The clock ran ahead when the last points and chests came, so the wallet dates them five years into the future.
TEST_F(WalletTest, NobodyWaitsForAClockThatOnceRanAhead) {
    // 157680000 seconds. Added to the test's clock of 1700000000 this still fits into an int.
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
    // The first call has to bring the future times back to the present. From then on one ordinary
    // chest cycle is enough for a full tank and the league's chest, instead of a wait of five
    // years.
    fill();
    TimeUtils::SaveServerTime(now + Gval::leagueChestCycleTime);
    fill();
    EXPECT_EQ(box.UnclaimedChestPoints, Gval::maxChestPoints);
    EXPECT_TRUE(box.LeagueLootboxAvailable[0]);
}

TEST_F(WalletTest, TheFreeChestOpensAfterItsTime) {
    Manager.FreeChestIsReady();  // a new player's free chest is ready from the second call on
    EXPECT_TRUE(Manager.FreeChestIsReady());
    Manager.ResetFreeLootBox();
    EXPECT_FALSE(Manager.FreeChestIsReady());
    // Goes forward by exactly the unlock time; the chest must be ready at that very second, not
    // one later.
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + Player->Wallet.FreeLootBox.BaseData().BoxUnlockTime);
    EXPECT_TRUE(Manager.FreeChestIsReady());
}

TEST_F(WalletTest, AChestsStateFollowsFromItsLastStateAndItsTime) {
    using enum LootChestStates;
    constexpr int longAgo = 5;  // server time
    // Tutorial and premium chests open without a wait, so their time doesn't count.
    EXPECT_EQ(LootChestData("a", ChestTypes::Tutorial, longAgo, Tutorial).State(), Tutorial);
    EXPECT_EQ(LootChestData("a", ChestTypes::Premium, longAgo, Premium).State(), Premium);
    EXPECT_EQ(LootChestData("a", ChestTypes::Premium, Ready).State(), Ready);
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, Unlocking).State(), Idle) << "without a time, no wait has begun";
    // For a drop chest the time outweighs the stored state: both of these were stored as Idle, and
    // the one whose time lies ahead is unlocking while the other is ready.
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, TimeUtils::CurrentTime() + 5, Idle).State(), Unlocking);
    EXPECT_EQ(LootChestData("a", ChestTypes::Drop, TimeUtils::CurrentTime() - 5, Idle).State(), Ready);
}

// The amounts that the screens show, which follow the true ones.
class Display : public SignedIn {
protected:
    UIUpdateManager& Shown = UIUpdateManager::Instance();
    PlayerWalletManager& Manager = PlayerWalletManager::Instance();
    std::vector<CurrencyIncreasedEvent> Gains;
    // Tests call this at different moments, because a gain made before a screen listens is treated
    // differently from one made after.
    void Listen() {
        Shown.UpdateEvents().AddListener<CurrencyIncreasedEvent>(
            this, [this](const CurrencyIncreasedEvent& event) { Gains.push_back(event); });
    }
    // Events come with the world's frames, so a test looks at Gains only after this. Checking
    // earlier could miss one that is still on its way.
    void LetEventsArrive() {
        World::Instance().Frame(0.02f);
        World::Instance().Frame(0.02f);
    }
};

TEST_F(Display, GainsWaitForAScreenAndComeTogether) {
    Manager.IncrementBy("SC", 50, SaveLater, /*itemType=*/"", /*itemId=*/"", WithExplosion);
    Manager.IncrementBy("SC", 70, SaveLater);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 0) << "no screen listens yet";
    Listen();
    Shown.CheckForAllUpdates();
    LetEventsArrive();
    // The two gains were merged into one event of 120, and the explosion asked for with the first
    // was dropped.
    ASSERT_EQ(Gains.size(), 1u);
    EXPECT_EQ(Gains[0].ChangedAmount, 50 + 70);
    EXPECT_FALSE(Gains[0].Explosion) << "icons fly only for a gain that needn't wait";
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 50 + 70);
}

// While a crate is opened, the counters stay as they are: from HoldCurrencies to CheckForAllUpdates.
TEST_F(Display, CoinsFromACrateAreCountedWhenTheyHaveBeenSeen) {
    Listen();
    Shown.HoldCurrencies();
    Manager.IncrementBy("SC", 450, SaveLater);
    LetEventsArrive();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 0);
    // Ends the hold and sends the 450. The coin that follows is no longer held and makes an event
    // of its own, hence two.
    Shown.CheckForAllUpdates();
    Manager.IncrementBy("SC", 1, SaveLater);
    LetEventsArrive();
    EXPECT_EQ(Gains.size(), 2u);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 450 + 1);
}

TEST_F(Display, WhatWaitedIsShownAtOnceWhenTheGameStartsAgain) {
    Player->Progression.CareerTrophies = 475;
    Shown.AddTrophiesUpdate(45);
    Manager.IncrementBy("SC", 70, SaveLater);
    // Starting again drops what was waiting and takes the true amounts. The 475 trophies already
    // contain the 45, so adding them later would show 520.
    Shown.Initialize();
    Listen();
    Shown.CheckForAllUpdates();
    LetEventsArrive();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedTrophies(), 475);
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
}

TEST_F(Display, SpendingShowsTheTrueAmountAtOnce) {
    Manager.IncrementBy("SC", 120, SaveLater);
    Manager.DecrementBy("SC", 50, SaveLater);
    // The 120 coins were still waiting. Spending jumps to the true balance, 120 - 50 = 70, and
    // must discard the waiting gain, or the check below would bring the display to 190.
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
    Listen();
    Shown.CheckForAllUpdates();
    LetEventsArrive();
    EXPECT_TRUE(Gains.empty());
    EXPECT_EQ(Shown.CurrentDisplayedSoftCurrency(), 70);
}

TEST_F(Display, LostTrophiesSendNothing) {
    int told = 0;
    // A loss isn't announced, even with a listener present and a check made.
    Shown.AddTrophiesUpdate(-5);
    Shown.UpdateEvents().AddListener<CareerTrophyUpdateEvent>(this, [&](const CareerTrophyUpdateEvent&) { ++told; });
    Shown.CheckForAllUpdates();
    LetEventsArrive();
    EXPECT_EQ(told, 0);
}

TEST_F(Display, ExperienceWaitsForItsOwnCheck) {
    Shown.AddExperienceUpdate(290, /*level=*/3, /*progress=*/0.2f, /*leveledUp=*/true, /*levelsGained=*/2);
    std::vector<ExperienceUpdateEvent> events;
    Shown.UpdateEvents().AddListener<ExperienceUpdateEvent>(
        this, [&](const ExperienceUpdateEvent& event) { events.push_back(event); });
    // The general check must leave experience waiting; CheckExperienceUpdates is what releases it.
    Shown.CheckForAllUpdates();
    LetEventsArrive();
    EXPECT_TRUE(events.empty());
    Shown.CheckExperienceUpdates();
    LetEventsArrive();
    ASSERT_EQ(events.size(), 1u);
    // The event carries the level before the gain, worked out from the new level and the levels
    // gained: 3 - 2 = 1.
    EXPECT_EQ(events[0].PreviousLvl, 3 - 2);
}

}  // namespace
}  // namespace vexa
