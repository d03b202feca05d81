/*
 * Checks the two login calendars, which move on by one reward for each day with a visit. A test
 * moves the server's time with Pass, lets CountToday register the visit, and collects with Take,
 * which pays the waiting rewards in their order. SetUp gives the player new reward tracks, so
 * every test begins with empty calendars.
 */
#include "progression/days/LoginDays.h"

#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Days : public SignedIn {
protected:
    static constexpr bool Usual = false, ForVIPs = true;  // the two calendars

    void SetUp() override {
        SignedIn::SetUp();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    }
    // Whole days leave the time of day as it is, and a negative number goes back. The cast comes
    // before the multiplication, so the product is computed in 64 bits.
    static void Pass(int days) {
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + static_cast<std::int64_t>(days) * 86400);
    }
};

TEST_F(Days, CountOnceEachAndPayOnceEach) {
    EXPECT_TRUE(LoginDays::CountToday());
    EXPECT_FALSE(LoginDays::CountToday());
    Pass(3);
    EXPECT_TRUE(LoginDays::CountToday());
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(Usual), 2) << "only two days had a visit";
    EXPECT_EQ(Counted("DaysPlayed"), 2);
    const RewardDataDTO first = LoginDays::Track(Usual).TrackRewards[0],
                        second = LoginDays::Track(Usual).TrackRewards[1];
    // Doubling changes the reward that is being taken, not the ones after it.
    EXPECT_EQ(LoginDays::Take(Usual, /*isDoubled=*/true)->Amount, first.Amount * 2);
    EXPECT_EQ(LoginDays::Take(Usual, /*isDoubled=*/false)->Id, second.Id);
    EXPECT_FALSE(LoginDays::Take(Usual, /*isDoubled=*/false));
    // CountToday has counted both days for both calendars, and taking from the usual one leaves
    // the other at 2.
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(ForVIPs), 2) << "the player may become a VIP later";
}

TEST_F(Days, BeginAnewAfterTheLastReward) {
    const int length = static_cast<int>(LoginDays::Track(Usual).TrackRewards.size());
    // Pass runs after the count, so the loop ends on a day that isn't counted yet. The CountToday
    // below needs that. The three visits beyond the length add nothing.
    for (int day = 0; day < length + 3; ++day, Pass(1)) LoginDays::CountToday();
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(Usual), length) << "the calendar has no more rewards";
    for (int day = 0; day < length; ++day) EXPECT_TRUE(LoginDays::Take(Usual, /*isDoubled=*/false));
    EXPECT_FALSE(LoginDays::Take(Usual, /*isDoubled=*/false));
    LoginDays::CountToday();
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(Usual), 1);
}

// Each calendar goes on by itself, so any week of one may meet any week of the other.
TEST_F(Days, NeverPayAVIPLess) {
    const auto rewardsOf = [](RewardTrackType type) {
        std::vector<std::vector<RewardDataDTO>> weeks;
        for (const RewardTrackDTO& track : GameConfig::RewardTrackConfig)
            if (track.TrackType == type) weeks.push_back(track.TrackRewards);
        return weeks;
    };
    for (const auto& vip : rewardsOf(RewardTrackType::VIPLogin))
        for (const auto& usual : rewardsOf(RewardTrackType::Login))
            for (std::size_t day = 0; day < usual.size(); ++day)
                if (usual[day].RewardType == vip[day].RewardType && usual[day].Id == vip[day].Id)
                    EXPECT_GE(vip[day].Amount, usual[day].Amount) << "day " << day + 1;
}

// A clock that once ran ahead by a year doesn't lock the calendar for a year.
TEST_F(Days, SurviveAWrongClock) {
    Pass(365);
    LoginDays::CountToday();
    Pass(-365);
    // The next day counts again, although it too lies before the day that was counted a year
    // ahead.
    EXPECT_FALSE(LoginDays::CountToday()) << "the day on which the clock is put right doesn't count";
    Pass(1);
    EXPECT_TRUE(LoginDays::CountToday());
    EXPECT_FALSE(LoginDays::CountToday());
}

}  // namespace
}  // namespace vexa
