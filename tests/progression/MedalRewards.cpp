/*
 * Checks how medals turn into card rewards. AddProgress fills a league's daily track, and
 * TakeMedalReward takes the price of one reward from it, until the medals or the day's rewards run
 * out. The tests set the server's time by hand to pass midnight, which clears the medals unless a
 * reward is still waiting.
 */
#include "progression/days/MedalRewards.h"

#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Medals : public SignedIn {};

TEST_F(Medals, EarnCardsAFewTimesADay) {
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    DailyMedalRewardTrack& track = Player->RewardTracks->GetDailyRewardTrack("street");
    // MaximumResets counts the repeats after the first reward, hence the one more.
    const int price = track.Price(), rewardsPerDay = track.Config.MaximumResets + 1;
    track.AddProgress(price - 1);
    EXPECT_FALSE(TakeMedalReward("street"));
    // Now the medals would pay for 100 rewards, so it is the daily limit that ends the series, not
    // a lack of medals.
    track.AddProgress(100 * price);
    for (int i = 0; i < rewardsPerDay; ++i) {
        EXPECT_FALSE(track.Completed);
        EXPECT_EQ(TakeMedalReward("street")->RewardType, RewardType::LeagueCardDrop);
    }
    EXPECT_TRUE(track.Completed);
    EXPECT_FALSE(TakeMedalReward("street"));
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 86400);
    EXPECT_FALSE(TakeMedalReward("street")) << "the next day begins without medals";
    track.AddProgress(price + 2);
    EXPECT_TRUE(TakeMedalReward("street"));
    // The price is taken off and the rest stays: price + 2 - price = 2.
    EXPECT_EQ(track.ProgressData.ProgressAmount, 2);
    const auto& street = static_cast<LeagueStat&>(*StatsManager::Instance().StatDictionary.at(StatIds::STREET_STATS));
    EXPECT_EQ(street.CardDropsEarned, rewardsPerDay + 1);
    EXPECT_EQ(street.AllCardDropsEarned, 1) << "the player has claimed all rewards on one day";
}

TEST_F(Medals, WaitWithTheirRewardUntilItIsClaimed) {
    // The player logs in again after that many days. Returns his medals.
    const auto logInAfter = [&](int days) {
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + days * 86400);
        // Storing the tracks and building them anew stands for the login. Pointers from an earlier
        // call must not be used after it, so the test assigns track again.
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(Player->RewardTracks->Stored());
        return &Player->RewardTracks->GetDailyRewardTrack("street");
    };
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    DailyMedalRewardTrack* track = logInAfter(0);
    const int price = track->Price();
    track->AddProgress(2 * price + 1);
    // Kept now because the track's ResetTime moves on later, while the claims go on naming the day
    // of the medals.
    const std::int64_t dayOfMedals = track->ProgressData.ResetTime;
    track = logInAfter(7);
    track->AddProgress(2);  // new medals, while the old ones still pay for two rewards
    const std::string claim = "street " + std::to_string(dayOfMedals);
    EXPECT_EQ(TakeMedalReward("street")->Claim, claim + " 1");
    track = logInAfter(1);
    // The number goes on from 1 to 2 although the player has logged in between, so it must be
    // stored with the track.
    EXPECT_EQ(TakeMedalReward("street")->Claim, claim + " 2");
    EXPECT_EQ(track->ProgressData.ProgressAmount, 1 + 2) << "medals that have paid for nothing go on counting";
    EXPECT_GT(track->ProgressData.ResetTime, TimeUtils::CurrentTime()) << "the medals that are left count for today";
    EXPECT_FALSE(TakeMedalReward("street"));
    EXPECT_EQ(logInAfter(1)->ProgressData.ProgressAmount, 0) << "medals outlast midnight only while a reward waits";
}

}  // namespace
}  // namespace vexa
