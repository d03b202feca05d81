/*
 * Checks the career, login, medal and daily objective tracks: how progress is gathered, claimed,
 * stored and renewed. The tracks are built from stored progress, changed through their own methods
 * and, in some tests, stored and built again. Renewal follows the server time, so tests move that
 * time forward and then call RefreshTimeCheck, which does the actual change of day. Some tests set
 * progress fields directly to reach a state without playing up to it.
 */
#include "player/record/PlayerDataParser.h"
#include "player/saving/PlayerDataService.h"
#include "player/saving/PlayerReader.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// Adds the definition of one small medal track to the signed-in player. Its numbers are fixed
// here, so the sums in the tests don't depend on the shipped configuration.
class Tracks : public SignedIn {
protected:
    // A reward for ten medals, up to three times a day: at first, and after each of two resets.
    RewardTrackDTO Medals{.Id = "street",
                          .TrackType = RewardTrackType::DailyMedal,
                          .UnlockRequirements = {10},
                          .TrackRewards = {{"SC", RewardType::Currency, 5}},
                          .MaximumResets = 2};
};

TEST_F(Tracks, AnEmptyRecordStartsEverythingAfresh) {
    const Vexa2RewardTracks tracks{TrackProgressions()};
    EXPECT_EQ(tracks.CareerTrack.ProgressData.Id, "rt_career#1");
    EXPECT_EQ(tracks.LoginRewardTrack.ProgressData.Id, "rt_login#0");
    EXPECT_EQ(tracks.VIPLoginRewardTrack.ProgressData.Id, "rt_login_vip#0");
    EXPECT_FALSE(tracks.DailyObjectives->Tracks.empty());
}

TEST_F(Tracks, StoringKeepsOrderAndProgress) {
    Vexa2RewardTracks tracks{TrackProgressions()};
    tracks.CompletedTracks = {"old"};
    // The track is changed in place, inside `tracks`, so the progress must appear in what Stored
    // returns.
    tracks.GetDailyRewardTrack("street").AddProgress(3);
    const TrackProgressions stored = tracks.Stored();
    // Building from the stored form and storing again must change nothing, neither the order nor
    // the list of completed tracks.
    const TrackProgressions again = Vexa2RewardTracks(stored).Stored();
    EXPECT_TRUE(Same(stored, again));
    EXPECT_EQ(stored.Progressions[3].Id, "street") << "it follows the career's track and the two for logins";
    EXPECT_EQ(stored.Progressions[3].ProgressAmount, 3);
}

TEST_F(Tracks, RewardsAreClaimedInOrderAndThenComesTheNextTrack) {
    Vexa2RewardTracks tracks{TrackProgressions()};
    CareerRewardTrack& career = tracks.CareerTrack;
    // More trophies than the rewards ask for, so that only the order of claiming decides what is
    // claimable.
    career.ProgressData.ProgressAmount = 1e9f;
    EXPECT_TRUE(career.IsClaimable(0));
    EXPECT_FALSE(career.IsClaimable(1));
    // The field holds the index of the last claimed reward, counted from 0. The last valid index
    // therefore means that everything is claimed, and -1 means nothing is.
    career.ProgressData.ClaimedRewardIndex = static_cast<int>(career.TrackRewards.size()) - 1;
    EXPECT_TRUE(career.AllClaimed());
    career.UpgradeTrack(/*careerTrophies=*/505);
    EXPECT_EQ(career.ProgressData.Id, "rt_career#2");
    // The new track starts from the trophies handed in, not from the progress of the old one.
    EXPECT_EQ(career.ProgressData.ProgressAmount, 505);
    EXPECT_FALSE(career.IsClaimable(0)) << "the new track's first reward needs more than 505 trophies";
}

TEST_F(Tracks, AnImpossibleNumberOfClaimsCountsAsNone) {
    TrackProgressions stored = Vexa2RewardTracks(TrackProgressions()).Stored();
    // Taken literally, -7 would make -6 the next reward to claim, and reward 0 could not be
    // reached. It has to be read like -1.
    for (RewardTrackProgressData& track : stored.Progressions) track.ClaimedRewardIndex = -7;
    Vexa2RewardTracks tracks(stored);
    tracks.CareerTrack.ProgressData.ProgressAmount = 1e9f;
    EXPECT_TRUE(tracks.CareerTrack.IsClaimable(0));
}

TEST_F(Tracks, MedalsCountUpToTheDaysCap) {
    DailyMedalRewardTrack track(RewardTrackProgressData("street"), Medals);
    // Ten medals for each of three rounds, the first and two resets: 10 * (1 + 2) = 30.
    EXPECT_EQ(track.CalculateMaxMedals(), 30);
    track.AddProgress(25);
    // The claim pays for 10 of the 25 medals, and the other 15 go into the next round. With one
    // reset used, two rounds are left, so the cap falls to 20.
    track.UpdateTrackProgress(/*carryOverProgress=*/25 - 10);
    EXPECT_EQ(track.TimesReset, 1);
    EXPECT_EQ(track.CalculateMaxMedals(), 20);
    track.AddProgress(100);  // only 5 of them count: 15 were carried over, and the cap is 20
    EXPECT_TRUE(track.MaxMedalsGained());
    EXPECT_EQ(track.CalculateMissingMedals(), 0);
    // Two more rewards are claimed, for 10 medals each.
    track.UpdateTrackProgress(20 - 10);
    // The third claim finds no reset left, so it completes the track for the day instead of
    // starting another round.
    track.UpdateTrackProgress(10 - 10);
    EXPECT_TRUE(track.Completed);
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 86400);
    // The new day gives back the resets too, which is why the cap is 30 again.
    track.RefreshTimeCheck();
    EXPECT_FALSE(track.Completed);
    EXPECT_EQ(track.CalculateMaxMedals(), 30);
}

TEST_F(Tracks, ObjectivesAreRenewedEachDay) {
    DailyObjectives objectives;
    objectives.RefreshTimeCheck();
    const auto first = objectives.Tracks.front();
    first->AddProgress(1000);
    EXPECT_EQ(objectives.CompletedObjectivesCount(), 1);
    first->Claim();
    EXPECT_EQ(objectives.CompletedObjectivesCount(), 0) << "it counts only objectives that can still be claimed";
    EXPECT_EQ(Counted("DailyObjectivesCompleted"), 1);
    objectives.RefreshTimeCheck();
    // Pointers are compared. A second check on the same day must keep the very objects, or
    // progress and claims would be lost.
    EXPECT_EQ(objectives.Tracks.front(), first);
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 86400);
    objectives.RefreshTimeCheck();
    EXPECT_NE(objectives.Tracks.front(), first);
    EXPECT_FALSE(objectives.Tracks.front()->Completed);
}

TEST_F(Tracks, TodaysObjectivesAreTheSameAfterTheNextStart) {
    // A choice drawn anew could match by chance on one day, so several days are tried.
    for (int day = 0; day < 5; ++day) {
        // `again` stands for a later start on the same day: it knows only what `today` stored, and
        // must show the same objectives in the same order.
        const Vexa2RewardTracks today{TrackProgressions()}, again(today.Stored());
        const auto& tracks = today.DailyObjectives->Tracks;
        ASSERT_EQ(again.DailyObjectives->Tracks.size(), tracks.size());
        for (std::size_t i = 0; i < tracks.size(); ++i)
            EXPECT_EQ(again.DailyObjectives->Tracks[i]->Asset, tracks[i]->Asset);
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 86400);
    }
}

TEST_F(Tracks, ADayThatSeemsToEndInYearsEndsAtMidnight) {
    DailyObjectives objectives;
    objectives.ResetTrack();
    const auto stale = objectives.Tracks.front();
    DailyMedalRewardTrack medals(RewardTrackProgressData("street"), Medals);
    medals.AddProgress(5);
    // Moves both ends of the day five years ahead, as if they had been set while the clock was
    // wrong.
    for (RewardTrackProgressData* progress : {&stale->ProgressData, &medals.ProgressData})
        progress->ResetTime += 5 * 365 * 86400;
    // By this call the game notices that a clock was wrong. From then on, both days end at the next midnight.
    EXPECT_FALSE(objectives.AreOver());
    // One second after the next reset must be enough for both tracks.
    TimeUtils::SaveServerTime(TimeUtils::GetNextResetServerTime() + 1);
    objectives.RefreshTimeCheck();
    medals.RefreshTimeCheck();
    EXPECT_NE(objectives.Tracks.front(), stale);
    EXPECT_EQ(medals.ProgressData.ProgressAmount, 0);
}

TEST_F(Tracks, AfterAnUpdateWithAnotherCareerNoStepThatWasReachedPaysAgain) {
    PlayerDTO record =
        PlayerDataParser().CompressPlayerData(*PlayerDataService::ReadTemplate("catalog/new-player.json"));
    record.Progression->CareerTrophies = 1000;
    TrackProgressions stored = Vexa2RewardTracks(TrackProgressions()).Stored();
    // No career track has this id any more, so the stored claims can't be matched to its rewards.
    stored.Progressions.front().Id = "rt_career#withdrawn";
    record.JSONData->RewardTracks = ToJson(stored).Text();
    const auto player = PlayerReader("catalog/new-player.json").Read({.Record = record});
    const CareerRewardTrack& track = player->RewardTracks->CareerTrack;
    const auto nextStep = static_cast<std::size_t>(track.ProgressData.ClaimedRewardIndex + 1);
    // The steps up to 1000 trophies must count as claimed already. If the requirements were 900
    // and then 1100, the next step would be the one at 1100. `at` throws if no step is left.
    EXPECT_GT(track.Config.UnlockRequirements.at(nextStep), record.Progression->CareerTrophies);
}

TEST_F(Tracks, ADoneBonusObjectiveStaysAway) {
    DailyObjectives objectives;
    objectives.ResetTrack();
    const std::size_t all = objectives.Tracks.size();
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CUP_COMPLETE);  // what the bonus objective asks for
    // The list is put together in ResetTrack, so the completed statistic shows only after another
    // call.
    objectives.ResetTrack();
    EXPECT_EQ(objectives.Tracks.size(), all - 1);
}

}  // namespace
}  // namespace vexa
