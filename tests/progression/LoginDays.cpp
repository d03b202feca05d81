#include "progression/days/LoginDays.h"

#include "tests/player/Goods.h"

namespace vexa {
namespace {

class Days : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    }
    static void Pass(int days) {
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + static_cast<std::int64_t>(days) * 86400);
    }
};

TEST_F(Days, CountOnceEachAndPayOnceEach) {
    EXPECT_TRUE(LoginDays::Count());
    EXPECT_FALSE(LoginDays::Count());
    Pass(3);
    EXPECT_TRUE(LoginDays::Count());
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(false), 2) << "days away don't count";
    EXPECT_EQ(Counted("DaysPlayed"), 2);
    const RewardDataDTO first = LoginDays::Track(false).TrackRewards[0],
                        second = LoginDays::Track(false).TrackRewards[1];
    EXPECT_EQ(LoginDays::Take(false, true)->Amount, first.Amount * 2);
    EXPECT_EQ(LoginDays::Take(false, false)->Id, second.Id);
    EXPECT_FALSE(LoginDays::Take(false, false));
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(true), 2) << "for the day on which he becomes a VIP";
}

TEST_F(Days, BeginAnewAfterTheLastReward) {
    const int length = static_cast<int>(LoginDays::Track(false).TrackRewards.size());
    for (int day = 0; day < length + 3; ++day, Pass(1)) LoginDays::Count();
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(false), length) << "no more than there are";
    for (int day = 0; day < length; ++day) EXPECT_TRUE(LoginDays::Take(false, false));
    EXPECT_FALSE(LoginDays::Take(false, false));
    LoginDays::Count();
    EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(false), 1);
}

// A clock that once ran ahead by a year doesn't lock the calendar for a year.
// Each calendar moves on by itself: the first VIP week may come after many free ones.
TEST_F(Days, PayAVipMoreInAnyWeek) {
    const auto rewardsOf = [](RewardTrackType type) {
        std::vector<std::vector<RewardDataDTO>> weeks;
        for (const RewardTrackDTO& track : GameConfig::RewardTrackConfig)
            if (track.TrackType == type) weeks.push_back(track.TrackRewards);
        return weeks;
    };
    for (const auto& vip : rewardsOf(RewardTrackType::VIPLogin))
        for (const auto& free : rewardsOf(RewardTrackType::Login))
            for (std::size_t day = 0; day < free.size(); ++day)
                if (free[day].RewardType == vip[day].RewardType && free[day].Id == vip[day].Id)
                    EXPECT_GE(vip[day].Amount, free[day].Amount) << "day " << day + 1;
}

TEST_F(Days, SurviveAWrongClock) {
    Pass(365);
    LoginDays::Count();
    Pass(-365);
    EXPECT_FALSE(LoginDays::Count());
    Pass(1);
    EXPECT_TRUE(LoginDays::Count());
    EXPECT_FALSE(LoginDays::Count());
}

}  // namespace
}  // namespace vexa
