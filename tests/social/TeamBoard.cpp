#include <atomic>

#include "backend/OrvelHTTPManager.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "player/MailRewards.h"
#include "player/TeamRewards.h"
#include "protocol/Endpoints.h"
#include "server/http/Listener.h"
#include "social/board/TeamBoardManager.h"
#include "store/LootGrants.h"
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

TEST_F(SignedIn, RepeatsALostClaimOnlyInTheTeamWhereHeMadeIt) {
    std::atomic<int> claims = 0;
    const auto certificate = server::Certificate::In(Files::Data());
    OrvelHTTPManager::TrustedCertificate = certificate.ForClients;
    server::Listener listener(
        [&](const server::HttpCall& call) {
            claims += call.Path == Endpoints::BOARD_CLAIM_TASK;
            return server::HttpReply{200, "{}"};
        },
        &certificate);
    EnvironmentSettings::Active().GameServerPort = listener.Start("127.0.0.1", 0);
    auto& client = Object::Create("Client").Add<OrvelHTTPManager>();
    client.Init();
    World::Instance().Frame(0.02f);

    constexpr std::int64_t week = 7 * 86400;
    Player->Profile.Id = "me";
    Player->Progression.AddModifier(TeamRewards::ClaimOf(week, "Task#16"), 0);
    for (const bool hasChanged : {true, false}) {
        TeamDTO team;
        team.TeamMembers.push_back({.MemberId = "me", .JoinDate = hasChanged ? 1 : 0});
        team.TeamCollaboration.emplace().ResetDate = week;
        team.TeamCollaboration->Boards.emplace_back().Tasks.push_back({.Id = "Task#16", .Completed = true});
        TeamBoardManager::Instance().Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
        EXPECT_TRUE(client.PostAndWait("/done", Json::Object()));
        EXPECT_EQ(claims, hasChanged ? 0 : 1);
    }
    World::Instance().Clear();  // the client goes before its server
}

TEST_F(SignedIn, TakesWhatATaskPaysOnceFromTheBoardOrByMail) {
    Player->Profile.Id = "me";
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>();
    constexpr std::int64_t week = 7 * 86400;
    TeamDTO team;
    team._id = Player->TeamInfo.TeamId = "mine";
    team.TeamMembers.push_back({"me"});
    team.TeamCollaboration.emplace().ResetDate = week;
    auto& tasks = team.TeamCollaboration->Boards.emplace_back().Tasks;
    for (const char* id : {"Task#16", "Task#17", "Task#18"}) tasks.emplace_back().Id = id;
    for (TeamBoardTaskDTO& task : tasks) task.Completed = true;
    TeamBoardManager& boards = TeamBoardManager::Instance();
    boards.Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount; };
    const int before = coins(), pay = TeamRewards::OfTask(0).Amount;
    ASSERT_GT(pay, 0);
    GiveRewards({*boards.TakeTaskReward("Task#16")}, "");
    EXPECT_EQ(coins(), before + pay);

    PlayerMailboxMessageDTO letter;
    letter.MessageId = "board-mine";
    letter.TeamRewards = {week, 0, {"Task#16", "Task#17"}};  // the server didn't hear of the claim
    PlayerMailboxMessageDTO again = letter;                  // after a clock was wrong
    again.MessageId = "board-again";
    Player->Mailbox.PlayerMessages = {letter, again};
    ASSERT_EQ(MailRewards::Waiting().size(), 2u);
    GiveRewards(MailRewards::Take(letter.MessageId), "");
    EXPECT_EQ(coins(), before + 2 * pay);
    EXPECT_TRUE(MailRewards::Waiting().empty()) << "the other one has nothing left";
    EXPECT_TRUE(MailRewards::Take(again.MessageId).empty());
    EXPECT_FALSE(boards.TakeTaskReward("Task#17")) << "the old board may still be open";
    EXPECT_TRUE(boards.TakeTaskReward("Task#18"));
}

}  // namespace
}  // namespace vexa
