#include "social/team/TeamMembership.h"

#include "progression/days/DailyObjectiveManager.h"
#include "tests/player/Account.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

struct Membership : SignedIn {
    void SetUp() override {
        SignedIn::SetUp();
        Player->Profile.Id = "me";
    }
    // Logs in as a member of `team`, or without a team when it is empty.
    void LogIn(const std::string& team) {
        Player->TeamInfo = {team, team};
        TeamDTO record;
        record._id = record.TeamName = team;
        if (!team.empty()) record.TeamMembers.push_back({"me"});
        TeamMembership::Renew(record);
    }
    // How often the player has joined a team, and how often he has left one.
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

TEST_F(Membership, ThatAnEarlierVersionHasCountedIsntCountedAgain) {
    StatsManager::Instance().Count(StatIds::TEAM_JOINED);
    for (int login = 0; login < 2; ++login) {
        LogIn("Foxes");
        EXPECT_EQ(Counts(), "1 0");
    }
    LogIn("");
    EXPECT_EQ(Counts(), "1 1");
}

TEST_F(Account, SavesTheTeamObjectiveAtOnceWhenATeamHasTakenThePlayerIn) {
    AccountGame game(Folder);
    game.StartServer();
    // A new player's whole record is saved anyway, so the loop needs a player who has logged in before.
    ASSERT_TRUE(game.LogIn());
    for (const int completedBefore : {0, 1}) {
        ASSERT_TRUE(game.LogIn());
        const auto today = PlayerData::Self->RewardTracks->DailyObjectives;
        DailyObjectiveManager::Instance().Initialize(StatsManager::Instance(), today);
        EXPECT_EQ(today->CompletedObjectivesCount(), completedBefore) << "What the first round completes is saved.";
        TeamDTO record;
        record._id = record.TeamName = "Foxes";
        record.TeamMembers.push_back({PlayerData::Self->Profile.Id});
        TeamMembership::Renew(record);
        EXPECT_EQ(today->CompletedObjectivesCount(), 1);
    }
    AccountGame::End();
}

}  // namespace
}  // namespace vexa
