/*
 * Checks the manager of a player's experience, trophies, medals and modifiers. It is a single
 * instance for all tests, so SetUp connects it with the new player's progression and reward tracks
 * through Initialize. Its Increment methods write to these objects and to StatsManager, where the
 * tests read the result. Small level tables replace those of GameConfig, so that the sums can be
 * followed by hand.
 */
#include "progression/PlayerProgressionManager.h"

#include "progression/days/MedalRewards.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class ProgressionTest : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Player->Progression.LeaguesProgression = {{.Id = "street", .DifficultyMultiplier = 1}};
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        // Comes after the new reward tracks are made, because the manager is given them here.
        // Called earlier, it would get the old ones.
        Manager.Initialize(Player->Progression, Player->RewardTracks);
        // The item at index i is the experience at which level i + 1 begins: 100 for level 2, 250
        // for level 3, and 450 for level 4, the last one.
        GameConfig::CardStackUpgrade.CumulativeXPtoPlayerLevel = {0, 100, 250, 450};
        // The index is the card's new level less one, so a rare card that reaches level 2 brings
        // 200.
        GameConfig::CardStackUpgrade.XPGainedFromCardUpgrade.Rare = {0, 200};  // for the levels 1 and 2
    }
    static constexpr const char* NoCar = "";

    PlayerProgressionManager& Manager = PlayerProgressionManager::Instance();
};

TEST_F(ProgressionTest, ExperienceRaisesTheLevel) {
    constexpr int newCardLevel = 2;
    Player->Progression.Experience = 90;
    std::vector<ExperienceUpdateEvent> events;
    UIUpdateManager::Instance().UpdateEvents().AddListener<ExperienceUpdateEvent>(
        this, [&](const ExperienceUpdateEvent& event) { events.push_back(event); });
    Manager.IncrementPlayerExp(RarityId::Rare, newCardLevel);
    World::Instance().Frame(0.02f);
    World::Instance().Frame(0.02f);  // the event doesn't come twice
    EXPECT_EQ(Player->Progression.Experience, 90 + 200);
    // 290 lies between 250 and 450. The player passes level 2 on the way, yet one event tells of
    // the whole step from 1 to 3.
    EXPECT_EQ(Player->Progression.Level, 3);
    // 40 of the 200 points between the levels 3 and 4, which is 0.2.
    EXPECT_FLOAT_EQ(Manager.GetProgressToNextLevel(), (290.0f - 250) / (450 - 250));
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].PreviousLvl, 1);
    EXPECT_TRUE(events[0].LeveledUp);

    Manager.IncrementPlayerExp(RarityId::Rare, newCardLevel);
    EXPECT_EQ(Player->Progression.Level, 4);
    EXPECT_TRUE(Manager.IsMaxLevel());
    // The experience is now 490, beyond the last item of the table. There is no next level to
    // measure against, so the bar counts as full.
    EXPECT_EQ(Manager.GetProgressToNextLevel(), 1);
    constexpr auto unknownRarity = static_cast<RarityId>(7);
    EXPECT_EQ(Manager.CalculatePlayerExperienceGained(unknownRarity, newCardLevel), 0);
}

TEST_F(ProgressionTest, TrophiesOfAllLeaguesCountTogether) {
    Manager.IncrementTrophies("rally", 50);
    Manager.IncrementTrophies("rally", -10);
    Manager.IncrementTrophies("street", 2);
    EXPECT_EQ(Manager.CareerTrophies(), 42);
    // This compares pointers: both leagues lead to the same entry, although SetUp made one for
    // "street" alone.
    EXPECT_EQ(Manager.GetLeagueProgression("rally"), Manager.GetLeagueProgression("street"));
    EXPECT_EQ(Manager.GetLeagueProgression("street")->Trophies, 42);
    EXPECT_EQ(Player->RewardTracks->CareerTrack.ProgressData.ProgressAmount, 42);
    // The statistics still tell the leagues apart: 50 - 10 = 40 for rally, and with the 2 from the
    // street league 42 overall. Lost trophies are taken off here, too.
    EXPECT_EQ(StatsManager::Instance().Record()->RallyLeagueStats.TrophiesEarned, 40);
    EXPECT_EQ(StatsManager::Instance().Record()->OverallLeagueStats.TrophiesEarned, 42);
}

TEST_F(ProgressionTest, MedalsStopCountingWhenTheDayIsFull) {
    constexpr const char* tsubame = "v_str#3";
    Manager.IncrementMedals("street", 1000, tsubame);  // more than a day allows, but the first race counts in full
    // The day is full by now, so these 5 are dropped, both for the league and for the car.
    Manager.IncrementMedals("street", 5, tsubame);
    EXPECT_EQ(StatsManager::Instance().Record()->StreetLeagueStats.MedalsEarned, 1000);
    EXPECT_EQ(StatsManager::Instance().Record()->TsubameStats.MedalsEarned, 1000);
}

TEST_F(ProgressionTest, MedalsOfARaceThatEndsAfterMidnightBelongToTheNewDay) {
    Manager.IncrementMedals("street", 1000, NoCar);
    // One second after the reset, so the next medals fall on the new day.
    TimeUtils::SaveServerTime(TimeUtils::GetNextResetServerTime() + 1);
    Manager.IncrementMedals("street", 4, NoCar);
    DailyMedalRewardTrack& track = Player->RewardTracks->GetDailyRewardTrack("street");
    // Of the 1000 medals, the track has kept just as many as the old day's rewards cost. So once these are taken, only
    // the medals of the new day are left.
    while (TakeMedalReward("street")) {
    }
    EXPECT_EQ(track.ProgressData.ProgressAmount, 4);
    // The reset time has moved on with the new medals. Otherwise the 4 would still belong to the
    // day that is over.
    EXPECT_GT(track.ProgressData.ResetTime, TimeUtils::CurrentTime());
}

TEST_F(ProgressionTest, ModifiersOfOneIdAreRemovedOneByOne) {
    Manager.AddModifier("m", 1);
    Manager.AddModifier("m", 2);
    // Removes the older of the two: the value 2 is left.
    Manager.RemoveModifier("m");
    EXPECT_EQ(Manager.GetModifier("m")->Value, 2);
    Manager.RemoveModifier("m");
    // Nothing is left to remove here, and the call must accept that.
    Manager.RemoveModifier("m");
    EXPECT_FALSE(Manager.HasModifier("m"));
}

TEST_F(ProgressionTest, ANewRankWaitsForTheRacePage) {
    using enum ProgressionUpdatedEvent::LeagueStatusChange;
    std::vector<ProgressionUpdatedEvent::LeagueStatusChange> shown;
    PlayerProgressionManager::OnUpdated.Add([&](auto& update) { shown.push_back(update.LeagueStatus); });
    // The update is kept back until TriggerPendingProgressionUpdates. A rank that goes from 1 to 2
    // is a rise, as the expected list below shows.
    Manager.UpdateLeagueProgression(/*oldTrophies=*/1, /*newTrophies=*/2, /*oldRank=*/1, /*newRank=*/2,
                                    /*atOnce=*/false);
    Manager.UpdateLeagueProgression(/*oldTrophies=*/2, /*newTrophies=*/1, /*oldRank=*/2, /*newRank=*/1,
                                    /*atOnce=*/false);
    // Without an old rank there is nothing to compare, so the status is Invariant, even though the
    // trophies have fallen.
    Manager.UpdateLeagueProgression(/*oldTrophies=*/2, /*newTrophies=*/1, /*oldRank=*/std::nullopt, /*newRank=*/1,
                                    /*atOnce=*/false);
    EXPECT_TRUE(shown.empty());
    Manager.TriggerPendingProgressionUpdates();
    Manager.TriggerPendingProgressionUpdates();  // no update comes twice
    // The updates come in the order in which they were made.
    EXPECT_EQ(shown, (std::vector{Increased, Decreased, Invariant}));
    // The event is static and its listener writes to the local list, so it must not outlive the
    // test.
    PlayerProgressionManager::OnUpdated.Clear();
}

}  // namespace
}  // namespace vexa
