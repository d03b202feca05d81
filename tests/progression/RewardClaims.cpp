/*
 * Checks that rewards are paid when they are reached, and not a second time. ClaimObjective pays
 * for one daily objective, and TakeCareerStep for the next step of the career track. The tests set
 * progress and trophies directly and need no races.
 */
#include "progression/RewardClaims.h"

#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Claims : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    }
};

TEST_F(Claims, AnObjectivePaysOnceAndMoreAtAHigherLevel) {
    Player->Progression.Level = 9;
    const auto track = Player->RewardTracks->DailyObjectives->Tracks.front();
    // RewardsOf gives the amount for the player's level, so the level must be set before this
    // line.
    const RewardDataDTO reward = RewardsOf(*track->Asset).front();
    EXPECT_GT(reward.Amount, track->Asset->Rewards.front().Amount);
    // A reference, so it shows the amount after the claim. The number below is a copy from before
    // it.
    const Currency& wallet = PlayerWalletManager::Instance().GetCurrencyById(reward.Id);
    const int before = wallet.Amount;
    EXPECT_FALSE(ClaimObjective(*track)) << "not reached yet";
    track->ProgressData.ProgressAmount = track->Asset->UnlockRequirement;
    EXPECT_TRUE(ClaimObjective(*track));
    EXPECT_FALSE(ClaimObjective(*track));
    EXPECT_EQ(wallet.Amount, before + reward.Amount);
}

TEST_F(Claims, CareerStepsComeOneByOneAsTrophiesAllow) {
    EXPECT_FALSE(TakeCareerStep()) << "without trophies";
    const CareerRewardTrack& track = GetCareerTrack();
    // The requirements are totals, not prices: reaching the second one exactly also covers the
    // first.
    Player->Progression.CareerTrophies = static_cast<int>(track.Config.UnlockRequirements[1]);  // for two steps
    EXPECT_EQ(TakeCareerStep()->Id, track.TrackRewards[0].Id);
    EXPECT_EQ(TakeCareerStep()->Id, track.TrackRewards[1].Id);
    EXPECT_FALSE(TakeCareerStep());
    EXPECT_EQ(Counted("CareerPathRewardClaims"), 2);
}

}  // namespace
}  // namespace vexa
