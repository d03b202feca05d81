/*
 * Checks when AdManager shows an advertisement, whom it spares, and that a request is answered
 * exactly once. TestProvider takes the place of the advertising service and ends each show within
 * the call, so a test can read the outcome on the next line; where time matters, Pass runs frames
 * of one second. Whether an advertisement or a break is due hangs on the player's record, the
 * counters of StatsManager and the time that has passed. Those counters and the fields of
 * TestProvider are shared state, so the tests set what they need before they check.
 */
#include <set>

#include "core/ports/Career.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/input/Input.h"
#include "player/record/StatsManager.h"
#include "services/AdManager.h"
#include "services/TransitionScreenAds.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// Shows advertisements that end at once, with the result that a test wants.
class TestProvider : public AdProvider {
public:
    // These are static because Manager owns the provider and a test has no other way to reach it.
    // SetUp sets them back before each test.
    static inline bool IsLoaded = true;
    static inline ShowResult Result = ShowResult::Finished;
    static inline int Shown = 0;
    void Initialize() override {}
    bool IsReady(AdKind, const std::string&) override { return IsLoaded; }
    void Show(AdKind, const std::string&, std::function<void(ShowResult)> onEnd) override {
        ++Shown;
        onEnd(Result);
        onEnd(ShowResult::Failed);  // a service may wrongly call back twice
    }
};

class Advertisements : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        TestProvider::IsLoaded = true;
        TestProvider::Result = ShowResult::Finished;
        TestProvider::Shown = 0;
    }
    void Pass(int seconds) {
        // One frame for each second, so that code which looks once a frame sees the time pass in
        // steps rather than in one leap.
        for (int i = 0; i < seconds; ++i) World::Instance().Frame(1);
    }
    // Advertisements before races come only to players with more than 200 trophies, and 400 seconds apart.
    static constexpr int TooFewTrophies = 200, EnoughTrophies = 201;

    AdManager Manager{std::make_unique<TestProvider>()};
};

TEST_F(Advertisements, EachAnswersOnce) {
    for (const bool isLoaded : {true, false})
        for (const ShowResult result : {ShowResult::Finished, ShowResult::Skipped, ShowResult::Failed}) {
            TestProvider::IsLoaded = isLoaded;
            TestProvider::Result = result;
            std::vector<ShowResult> answers;
            Manager.ShowAd(AdPlacement::DailyDeal, [&](ShowResult answer) { answers.push_back(answer); });
            // One element is expected although TestProvider calls back twice, so the second call
            // has to be dropped. Without a loaded advertisement the answer is Failed, whatever
            // Result says.
            EXPECT_EQ(answers, std::vector{isLoaded ? result : ShowResult::Failed});
        }
    EXPECT_EQ(Counted("AdOfferSeen"), 6);
    EXPECT_EQ(Counted("AdOfferStarted"), 3) << "only loaded ones can start";
}

// The player earns the reward by watching to the end, for six seconds.
TEST_F(Advertisements, TheBackKeyClosesOneOnlyWhenItsRewardIsEarned) {
    std::vector<ShowResult> answers;
    LocalAdProvider().Show(AdKind::RewardedVideo, "", [&](ShowResult answer) { answers.push_back(answer); });
    const auto pressBack = [this] {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Escape});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Escape});
        Pass(1);
    };
    Pass(2);
    // The key is handled in the third second here, too early for the reward. Four more seconds
    // bring the second press past the six.
    pressBack();
    EXPECT_TRUE(answers.empty());
    Pass(4);
    pressBack();
    EXPECT_EQ(answers, std::vector{ShowResult::Finished});
}

TEST_F(Advertisements, StatisticsTellWhatTheyWerePaidFor) {
    auto& listener = Object::Create("Listener").Add<GameEventListener>();
    // The listener hears of this one statistic only, so purchases gains one word for each
    // advertisement that was watched to its end.
    listener.Stats = {StatsManager::Instance().StatDictionary.at("AdOfferFinished")};
    std::string purchases;
    listener.ResponseAction = [&](const Stat& update, const Stat&) { purchases += update.InfoForAnalytics + " "; };
    listener.UnRegisterListeners();  // does nothing before the first registration
    listener.RegisterListeners();
    for (const AdPlacement placement : {AdPlacement::LootBoxOpening, AdPlacement::DailyDeal, AdPlacement::TicketAd,
                                        AdPlacement::BonusRaceReward, AdPlacement::TripleSeasonPoints})
        Manager.ShowAd(placement, {});
    // The statistics do misspell "TicketAdPurchace".
    EXPECT_EQ(purchases, "LootBoxOpening DailyDealAdPurchase TicketAdPurchace BonusRaceReward TripleSeasonPoints ");
}

TEST_F(Advertisements, VIPPlayersGetTheRewardWithoutTheAdvertisement) {
    Player->Profile.IsVIP = true;
    TestProvider::IsLoaded = false;
    EXPECT_TRUE(Manager.IsVideoAvailable(AdPlacement::LootBoxOpening));
    ShowResult result = ShowResult::Failed;
    Manager.ShowAd(AdPlacement::LootBoxOpening, [&](ShowResult answer) { result = answer; });
    EXPECT_EQ(result, ShowResult::Finished);
    EXPECT_EQ(TestProvider::Shown, 0);
    TestProvider::IsLoaded = true;
    Manager.ShowAd(AdPlacement::InterstitialBetweenCups, {});
    EXPECT_EQ(TestProvider::Shown, 1) << "breaks between cups bring no reward, and VIP players see them too";
}

TEST_F(Advertisements, AreForCarsThatThePlayerLacks) {
    const auto& all = TransitionScreenAd::All();
    const auto seen = [] {
        std::set<std::string> cars;
        for (int i = 0; i < 200; ++i) cars.insert(TransitionScreenAd::ForPlayer().Car);
        return cars;
    };
    EXPECT_EQ(seen().size(), all.size());
    for (const TransitionScreenAd& ad : all)
        Player->Inventory.CarDatas.push_back(
            std::make_shared<InventoryCarData>(MasterCatalog::FindCarOfFile(ad.Car)->Id, 10));
    EXPECT_EQ(seen().size(), all.size()) << "a player who has all these cars sees any of them";
    // The last entry belongs to the car of all.back(), since the loop above appended in that
    // order. Ten cards made it count as owned; with nine, it is the only car still lacking.
    Player->Inventory.CarDatas.back()->Amount = 9;
    EXPECT_EQ(seen(), std::set{all.back().Car}) << "nine cards aren't enough for a car";
}

TEST_F(Advertisements, DevelopersCanGetRewardsWithoutThem) {
    EnvironmentSettings::Active().DisableAdsWhenBuyingWithAds = true;
    TestProvider::IsLoaded = false;
    int given = 0;
    for (const AdPlacement placement :
         {AdPlacement::LootBoxOpening, AdPlacement::BonusRaceReward, AdPlacement::DailyDeal, AdPlacement::TicketAd}) {
        EXPECT_TRUE(Manager.IsVideoAvailable(placement));
        Manager.ShowAd(placement, [&](ShowResult result) { given += result == ShowResult::Finished; });
    }
    // The setting outlives this test, so it has to be put back. The checks above are of the EXPECT
    // kind, which carry on after a failure and can't skip this line.
    EnvironmentSettings::Active().DisableAdsWhenBuyingWithAds = false;
    EXPECT_EQ(given, 4);
    EXPECT_EQ(TestProvider::Shown, 0);
    EXPECT_EQ(Counted("AdOfferFinished"), 4);
}

TEST_F(Advertisements, OneComesBeforeARaceWhenItIsDue) {
    int raced = 0;
    const auto race = [&] { Manager.ShowForcedAd([&] { ++raced; }); };
    Player->Progression.CareerTrophies = EnoughTrophies;
    race();  // no advertisement is due before Initialize
    Manager.Initialize();
    // With the 20 seconds further down this makes 410, so the 400 seconds of waiting end between
    // the two.
    Pass(390);
    race();
    EXPECT_EQ(TestProvider::Shown, 0) << "too early";

    // From here on, enough time has passed.
    Pass(20);
    Player->Progression.CareerTrophies = TooFewTrophies;
    // Each of these three races has one obstacle of its own: too few trophies, VIP, nothing
    // loaded. With the two races before, that makes five.
    race();
    Player->Progression.CareerTrophies = EnoughTrophies;
    Player->Profile.IsVIP = true;
    race();
    Player->Profile.IsVIP = false;
    TestProvider::IsLoaded = false;
    race();
    EXPECT_EQ(raced, 5);
    EXPECT_EQ(TestProvider::Shown, 0);
    TestProvider::IsLoaded = true;
    TestProvider::Result = ShowResult::Failed;
    race();
    EXPECT_EQ(raced, 6) << "a failed advertisement keeps nobody from racing";
    TestProvider::Result = ShowResult::Finished;
    // The failed show didn't restart the waiting time, so an advertisement comes before this race
    // too. This one does restart it, and the next race begins without any.
    race();
    race();
    EXPECT_EQ(raced, 8);
    EXPECT_EQ(TestProvider::Shown, 2) << "the failed one, and one that was seen; the next is due later";

    EXPECT_EQ(AdManager::LastBonusRewardAdPlayed(), 0);
    Manager.ResetAdTimers();  // called when the player has taken or refused a bonus reward
    EXPECT_EQ(AdManager::LastBonusRewardAdPlayed(), TimeUtils::CurrentTime());
}

TEST_F(Advertisements, NoneComesBeforeTheRaceThatFollowsABreak) {
    Player->Progression.CareerTrophies = EnoughTrophies;
    StatsManager::Instance().Complete("TutorialChestOpeningComplete");
    StatsManager::Instance().StatDictionary.at("GamesPlayed")->Amount = 4;  // after 4 races, a break is due
    Manager.Initialize();
    Pass(410);
    ASSERT_TRUE(Manager.CommercialBreakCheck());
    auto& anyComponent = Object::Create("Menu").Add<GameEventListener>();
    anyComponent.Start(Manager.ShowInterstitial());
    Pass(1);
    EXPECT_EQ(TestProvider::Shown, 1);
    int raced = 0;
    // After 410 seconds an advertisement before the race would be due, had the break not counted
    // as one.
    Manager.ShowForcedAd([&] { ++raced; });
    EXPECT_EQ(raced, 1);
    EXPECT_EQ(TestProvider::Shown, 1);
}

// A break is due after 2, 4 or 8 races, but not after 0 or 6.
TEST_F(Advertisements, BreaksCountTheRacesSinceThePlayerCameBack) {
    StatsManager::Instance().Complete("TutorialChestOpeningComplete");
    StatsManager::Instance().Count("GamesPlayed", 4);
    Pass(1);  // the statistics notice a pause only after their first frame
    World::Instance().SetPaused(true);
    EXPECT_TRUE(Manager.CommercialBreakCheck());
    World::Instance().SetPaused(false);
    // The pause has moved the starting point to 4 races, so the count is 0 again. Two more make 2,
    // which is due, whereas the total of 6 would not be.
    EXPECT_FALSE(Manager.CommercialBreakCheck());
    StatsManager::Instance().Count("GamesPlayed", 2);
    EXPECT_TRUE(Manager.CommercialBreakCheck());
    const Statistics last = *StatsManager::Instance().Record();
    StatsManager::Instance().Initialize(last, nullptr);
    EXPECT_FALSE(Manager.CommercialBreakCheck()) << "the next start of the game begins at 0 races again";
}

TEST_F(Advertisements, BreaksComeAfterSomeRaces) {
    StatsManager::Instance().Complete("TutorialChestOpeningComplete");
    std::vector<int> after;
    for (int played = 0; played <= 16; ++played) {
        StatsManager::Instance().StatDictionary.at("GamesPlayed")->Amount = static_cast<float>(played);
        if (Manager.CommercialBreakCheck()) after.push_back(played);
    }
    // These are the even counts that 3 doesn't divide: 6 and 12 drop out, and so does 0.
    EXPECT_EQ(after, (std::vector{2, 4, 8, 10, 14, 16})) << "after each second race, but not after each third";

    struct LostCup : Career {
        bool HasLostCup() override { return true; }
    };
    {
        LostCup career;
        Career::Bind(career);
        // GamesPlayed is still 16 from the loop, which alone would bring a break, so the lost cup
        // is what prevents it. With DaysPlayed at 4, it no longer does.
        EXPECT_FALSE(Manager.CommercialBreakCheck()) << "a lost cup is followed by no break on the first days";
        StatsManager::Instance().StatDictionary.at("DaysPlayed")->Amount = 4;
        EXPECT_TRUE(Manager.CommercialBreakCheck());
    }
    TestProvider::IsLoaded = false;
    EXPECT_FALSE(Manager.CommercialBreakCheck()) << "without an advertisement there is no break";
    TestProvider::IsLoaded = true;
    // An advertisement is loaded again, so that the modifier alone can be the reason for no break.
    Player->Progression.AddModifier("CommercialBreaksDisabled", 0);  // its value isn't used
    EXPECT_FALSE(Manager.CommercialBreakCheck());
}

}  // namespace
}  // namespace vexa
