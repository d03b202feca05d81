#include "social/board/TeamBoardManager.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

TEST_F(SignedIn, KeepsWhatWasDoneForTheTeamUntilItIsTold) {
    Player->Profile.Id = "me";
    Player->TeamInfo.TeamId = "mine";
    const auto start = [](std::int64_t week) {
        TeamDTO team;
        team._id = "mine";
        team.TeamCollaboration.emplace().ResetDate = week;
        team.TeamCollaboration->Boards.emplace_back().Tasks.emplace_back().Id = "Task#16";
        TeamBoardManager::Instance().Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
    };
    start(1);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    TeamBoardManager::Instance().Owner().DestroyNow();  // the game closes in the same frame

    start(1);
    const TeamBoardTaskUpdateWrapper told = TeamWork::Read().OnTheWay;
    ASSERT_EQ(told.Tasks.size(), 1u);
    EXPECT_EQ(told.Tasks[0].Amount, 2);
    TeamBoardManager::Instance().Owner().DestroyNow();  // before the server has answered
    start(1);
    EXPECT_EQ(TeamWork::Read().OnTheWay.Id, told.Id) << "the server counts it once";

    TeamBoardManager::Instance().Owner().DestroyNow();
    start(2);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    TeamBoardManager::Instance().SendTeamBoardProgress();
    ASSERT_EQ(TeamWork::Read().OnTheWay.Tasks.size(), 1u);
    EXPECT_EQ(TeamWork::Read().OnTheWay.Tasks[0].Amount, 1) << "that was for the boards of last week";
}

}  // namespace
}  // namespace vexa
