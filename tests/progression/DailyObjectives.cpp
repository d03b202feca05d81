/*
 * Lets a signed-in player do things that count, and checks what becomes of the day's objectives.
 * An update goes into StatsManager, reaches the tracks in Today through DailyObjectiveManager, and
 * is read back from there. The fixture fills Today before it gives it to the manager's Initialize,
 * and both share that object, so the tests see what the manager changes. Both events of the
 * manager are static, so a listener has to be removed by the test that added it.
 */
#include "gamedata/MasterCatalog.h"
#include "progression/RewardClaims.h"
#include "progression/days/DailyObjectiveManager.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Objectives : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        // Today has the objectives below, whatever the content would ask for.
        for (const DailyObjectiveAsset& asset : Asked)
            Today->Tracks.push_back(std::make_shared<DailyObjectiveRewardTrack>(asset));
        DailyObjectiveManager::Instance().Initialize(StatsManager::Instance(), Today);
    }
    // The id is the member's name where the asset has one, and otherwise that of the statistic:
    // "RacesWon", but "CardsLeveledUp". The result refers into Today, so it can be claimed as well
    // as read. An unknown id throws, which fails the test.
    DailyObjectiveRewardTrack& Of(std::string_view id) {
        for (const auto& track : Today->Tracks)
            if (track->Asset->DailyObjectiveTrackId() == id) return *track;
        throw std::runtime_error("no such objective today");
    }
    float Progress(std::string_view id) { return Of(id).ProgressData.ProgressAmount; }

    // The statistic, its member if it has several, the amount to reach, and the reward.
    const std::vector<DailyObjectiveAsset> Asked = {{"OverallLeagueStats", "RacesFinished", 5},
                                                    {"OverallLeagueStats", "RacesWon", 2},
                                                    {"OverallLeagueStats", "TrophiesEarned", 150},
                                                    {"CardsLeveledUp", "", 1, {{"SC", RewardType::Currency, 50}}},
                                                    {"DailyObjectivesCompleted", "", 4}};
    std::shared_ptr<DailyObjectives> Today = std::make_shared<DailyObjectives>();
};

TEST_F(Objectives, CountWhatThePlayerDoes) {
    int claimableChanges = 0;
    const int listener = DailyObjectiveManager::OnObjectiveCompletionAmountChanged.Add([&] { ++claimableChanges; });
    LeagueStat update(StatIds::STREET_STATS);  // OverallLeagueStats counts the races of every league
    update.RacesFinished = 2;
    update.RacesWon = 1;
    StatsManager::Instance().UpdateStat(update);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    // Two of 5 races are finished and one of 2 is won, so neither of these objectives is reached
    // yet.
    EXPECT_EQ(Progress("RacesFinished"), 2);
    EXPECT_EQ(Progress("RacesWon"), 1);
    EXPECT_EQ(Progress("TrophiesEarned"), 0);
    EXPECT_EQ(Today->CompletedObjectivesCount(), 1) << "one levelled card is enough for CardsLeveledUp";
    EXPECT_EQ(claimableChanges, 1);
    // Claiming is itself counted: it brings DailyObjectivesCompleted from 0 to 1 of 4.
    Of("CardsLeveledUp").Claim();
    EXPECT_EQ(Today->CompletedObjectivesCount(), 0) << "a claimed objective no longer counts";
    EXPECT_EQ(Progress("DailyObjectivesCompleted"), 1);
    // The listener writes to a local variable, which is gone when the next test raises the event.
    DailyObjectiveManager::OnObjectiveCompletionAmountChanged.Remove(listener);
}

TEST_F(Objectives, ArePaidAndBeginAnewAtMidnightWhicheverScreenIsOpen) {
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    // The plain amount is right only at the level at which the player begins.
    // PayMoreAtHigherLevels shows how the level adds to it.
    const int reward = Of("CardsLeveledUp").Asset->Rewards.front().Amount;
    const int coins = PlayerWalletManager::Instance().GetCurrencyById("SC").Amount;
    // The event must come while the tracks still hold the old day's progress, as the payment
    // depends on it. After the frame they are at 0.
    const int listener = DailyObjectiveManager::OnDayOver.Add(&PayReachedObjectives);
    // One frame as long as a day passes midnight at whatever time the test starts.
    World::Instance().Frame(TimeUtils::DAY_AS_SECONDS);
    DailyObjectiveManager::OnDayOver.Remove(listener);
    EXPECT_EQ(PlayerWalletManager::Instance().GetCurrencyById("SC").Amount, coins + reward)
        << "the reached objective is paid";
    for (const auto& track : Today->Tracks) EXPECT_EQ(track->ProgressData.ProgressAmount, 0);
    // The next day brings other objectives, but DailyObjectivesCompleted is among them every day.
    StatsManager::Instance().Count(StatIds::DAILY_OBJECTIVES_COMPLETED);
    EXPECT_EQ(Progress("DailyObjectivesCompleted"), 1) << "the new objectives count, too";
}

TEST_F(Objectives, PayMoreAtHigherLevels) {
    constexpr float morePerLevel = 0.25f;
    EXPECT_EQ(DailyObjectiveManager::CalculateDailyObjectiveRewardAmount(100, morePerLevel), 100);
    Player->Progression.Level = 5;
    // Level 1 gets the plain amount. Level 5 is four levels higher, and each adds 100 * 0.25 = 25,
    // which makes 200.
    EXPECT_EQ(DailyObjectiveManager::CalculateDailyObjectiveRewardAmount(100, morePerLevel), 100 + 4 * 25);
}

}  // namespace
}  // namespace vexa
