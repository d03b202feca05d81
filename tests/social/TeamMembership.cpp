#include "social/team/TeamMembership.h"

#include "tests/player/Goods.h"

namespace vexa {
namespace {

struct Membership : SignedIn {
    void SetUp() override {
        SignedIn::SetUp();
        Player->Profile.Id = "me";
    }
    // What the server says at a login, and as the menu opens.
    void LogIn(const std::string& team) {
        Player->TeamInfo = {team, team};
        TeamDTO record;
        record._id = record.TeamName = team;
        if (!team.empty()) record.TeamMembers.push_back({"me"});
        TeamMembership::Renew(record);
    }
    std::string Counts() {
        return std::to_string(static_cast<int>(Counted(StatIds::TEAM_JOINED))) + " " +
               std::to_string(static_cast<int>(Counted(StatIds::TEAM_LEFT)));
    }
};

TEST_F(Membership, IsNoticedOnceWhenItBeginsOrEndsWhileTheGameIsClosed) {
    LogIn("");
    EXPECT_EQ(Counts(), "0 0");
    for (int login = 0; login < 2; ++login) {
        LogIn("Foxes");
        EXPECT_EQ(Counts(), "1 0");
        EXPECT_TRUE(StatsManager::Instance().IsCompleted(StatIds::DAILY_OBJECTIVE_TEAM_MEMBERSHIP));
    }
    for (int login = 0; login < 2; ++login) {
        LogIn("");
        EXPECT_EQ(Counts(), "1 1");
    }
    LogIn("Owls");
    EXPECT_EQ(Counts(), "2 1");
}

TEST_F(Membership, OfEarlierVersionsGoesOn) {
    StatsManager::Instance().Count(StatIds::TEAM_JOINED);
    for (int login = 0; login < 2; ++login) {
        LogIn("Foxes");
        EXPECT_EQ(Counts(), "1 0");
    }
    LogIn("");
    EXPECT_EQ(Counts(), "1 1");
}

}  // namespace
}  // namespace vexa
