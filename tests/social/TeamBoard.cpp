/*
 * Checks that a team's board counts each piece of work once, claims each task once and pays for it
 * once, even when the game closes or an answer gets lost. Each test signs in a player, fills a
 * TeamDTO by hand and gives it to TeamBoardManager::Initialize, as a login would. Boards, stats
 * and wallet are singletons, so a later Initialize in the same test meets what the earlier steps
 * have left behind. The order of the steps is therefore part of what is checked.
 */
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
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST_F(SignedIn, KeepsWorkForTheTeamUntilTheServerHasConfirmedIt) {
    Player->Profile.Id = "me";
    Player->TeamInfo.TeamId = "mine";
    // Begins a session with a fresh TeamDTO that carries no progress, so any amount found later
    // comes from what the game itself has kept. `week` becomes the ResetDate, by which one set of
    // boards is told from the next.
    const auto start = [](std::int64_t week) {
        TeamDTO team;
        team._id = "mine";
        team.TeamCollaboration.emplace().ResetDate = week;
        team.TeamCollaboration->Boards.emplace_back().Tasks.emplace_back().Id = "Task#16";  // to level up cards
        TeamBoardManager::Instance().Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
    };
    start(1);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    TeamBoardManager::Instance().Owner().DestroyNow();  // the game closes in the same frame

    start(1);
    // A copy, because the next start may write OnTheWay anew. The two counts have to arrive as one
    // entry with Amount 2, and the Id is compared after another restart.
    const TeamBoardTaskUpdateWrapper sent = TeamWork::Read().OnTheWay;
    ASSERT_EQ(sent.Tasks.size(), 1u);
    EXPECT_EQ(sent.Tasks[0].Amount, 2);
    TeamBoardManager::Instance().Owner().DestroyNow();  // before the server has answered
    start(1);
    EXPECT_EQ(TeamWork::Read().OnTheWay.Id, sent.Id) << "By the same id, the server knows not to count it twice.";

    TeamBoardManager::Instance().Owner().DestroyNow();
    // The new ResetDate drops the two counts of week 1. Only the count below is left, so the
    // amount is 1; carrying the old work over would make it 3.
    start(2);
    StatsManager::Instance().Count(StatIds::CARDS_LEVELED_UP);
    TeamBoardManager::Instance().SendTeamBoardProgress();
    ASSERT_EQ(TeamWork::Read().OnTheWay.Tasks.size(), 1u);
    EXPECT_EQ(TeamWork::Read().OnTheWay.Tasks[0].Amount, 1) << "Last week's work isn't sent for new boards.";
}

TEST_F(SignedIn, RepeatsALostClaimOnlyInTheTeamWhereItWasMade) {
    std::atomic<int> claims = 0;
    // The listener gets the address of this certificate, so it is declared first and destroyed
    // after the listener.
    const auto certificate = server::Certificate::In(Files::Data());
    OrvelHTTPManager::TrustedCertificate = certificate.ForClients;
    server::Listener listener(
        [&](const server::HttpCall& call) {
            // The comparison adds 1 for a claim and 0 for any other path, such as "/done".
            claims += call.Path == Endpoints::BOARD_CLAIM_TASK;
            return server::HttpReply{200, "{}"};
        },
        &certificate);
    // Port 0 lets the system choose a free port, and Start returns the chosen one for the client
    // to use.
    EnvironmentSettings::Active().GameServerPort = listener.Start("127.0.0.1", 0);
    auto& client = Object::Create("Client").Add<OrvelHTTPManager>();
    client.Init();
    World::Instance().Frame(0.02f);

    // The boards name only the end of their week, 604800, so its beginning has to be found seven
    // days earlier, at 0. Joining at 1 is a second too late for the claim to belong to this team;
    // joining at 0 is just in time.
    constexpr std::int64_t weekBegan = 0, weekEnds = weekBegan + 7 * 86400;
    Player->Profile.Id = "me";
    // The player's record says that he has taken this reward, but the server hasn't heard of it.
    Player->Progression.AddModifier(TeamRewards::ClaimOf(weekEnds, "Task#16"), 0);  // its value isn't used
    // The round without a claim comes first, as `claims` is never set back: it has to be 0 after
    // the first round and 1 after the second.
    for (const bool hasChangedTeam : {true, false}) {
        TeamDTO team;
        const std::int64_t joined = hasChangedTeam ? weekBegan + 1 : weekBegan;
        team.TeamMembers.push_back({.MemberId = "me", .JoinDate = joined});
        team.TeamCollaboration.emplace().ResetDate = weekEnds;
        team.TeamCollaboration->Boards.emplace_back().Tasks.push_back({.Id = "Task#16", .Completed = true});
        TeamBoardManager::Instance().Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
        // Without waiting for this answer, a count of 0 could merely mean that the claim is still
        // under way.
        EXPECT_TRUE(client.PostAndWait("/done", Json::Object()));  // follows the claim, if there is one
        EXPECT_EQ(claims, hasChangedTeam ? 0 : 1);
    }
    World::Instance().Clear();  // the client goes before its server
}

TEST_F(SignedIn, TakesWhatATaskPaysOnceFromTheBoardOrByMail) {
    Player->Profile.Id = "me";
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>();  // notes which tasks were paid by mail
    constexpr std::int64_t weekEnds = 7 * 86400;
    TeamDTO team;
    team._id = Player->TeamInfo.TeamId = "mine";
    team.TeamMembers.push_back({"me"});
    team.TeamCollaboration.emplace().ResetDate = weekEnds;
    auto& tasks = team.TeamCollaboration->Boards.emplace_back().Tasks;
    for (const char* id : {"Task#16", "Task#17", "Task#18"}) tasks.emplace_back().Id = id;
    for (TeamBoardTaskDTO& task : tasks) task.Completed = true;
    TeamBoardManager& boards = TeamBoardManager::Instance();
    boards.Initialize(StatsManager::Instance(), std::make_shared<TeamData>(team));
    const auto coins = [] { return PlayerWalletManager::Instance().GetMoneyById(Gval::CURRENCY_SOFT).Amount; };
    const int before = coins(), pay = TeamRewards::OfTask(/*tier=*/0).Amount;
    // With a pay of 0, the comparisons of the balance below would hold even if nothing were paid.
    ASSERT_GT(pay, 0);
    GiveRewards({*boards.TakeTaskReward("Task#16")}, /*source=*/"");
    EXPECT_EQ(coins(), before + pay);

    PlayerMailboxMessageDTO letter;
    letter.MessageId = "board-mine";
    // The server doesn't know yet that Task#16 is paid.
    letter.TeamRewards = TeamRewardsDTO{.ResetDate = weekEnds, .Tier = 0, .Claims = {"Task#16", "Task#17"}};
    // A server whose clock was wrong may write about the same tasks twice.
    PlayerMailboxMessageDTO again = letter;
    // The copies differ in MessageId alone, which is how Take tells them apart.
    again.MessageId = "board-again";
    Player->Mailbox.PlayerMessages = {letter, again};
    ASSERT_EQ(MailRewards::Waiting().size(), 2u);
    // The letter names two tasks but adds one pay, for Task#17, since the board has already paid
    // for Task#16. That makes two pays in all.
    GiveRewards(MailRewards::Take(letter.MessageId), /*source=*/"");
    EXPECT_EQ(coins(), before + 2 * pay);
    EXPECT_TRUE(MailRewards::Waiting().empty()) << "The second letter has no unpaid task left.";
    EXPECT_TRUE(MailRewards::Take(again.MessageId).empty());
    EXPECT_FALSE(boards.TakeTaskReward("Task#17")) << "This task was paid by mail while its board was still open.";
    // Neither letter names Task#18, so this shows that payment by mail closes single tasks and not
    // the whole board.
    EXPECT_TRUE(boards.TakeTaskReward("Task#18"));
}

}  // namespace
}  // namespace vexa
