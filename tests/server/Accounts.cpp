#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "protocol/LoginWords.h"
#include "protocol/ServiceRecords.h"
#include "server/Clock.h"
#include "server/calls/GameServer.h"

using engine::Json;
using vexa::Endpoints;
using vexa::LoginWords;

namespace {

// Each test begins with Clock::Skipped at 0.
class Accounts : public testing::Test {
protected:
    struct Player {
        std::string Id, Token;
    };
    // Logs in to the game. Without the right id and password, the game makes a new player.
    Player Play(const std::string& id = "", const std::string& password = "") {
        const Json data = Json::Object(
            {{LoginWords::PlayerId, id}, {LoginWords::Password, password}, {LoginWords::GamePassword, "key"}});
        const Json login = Json::Object({{"D", data}});
        const Json record = engine::ParseJson(game.Handle(Endpoints::LOGIN, "", login.Text()).Body).Value;
        return {record["_id"].AsString(), record["AD"]["T"].AsString()};
    }
    Json Ask(const Player& player, const char* path, const Json& data) {
        const auto answer = game.Handle(path, player.Token, Json::Object({{"D", data}}).Text());
        EXPECT_EQ(answer.Status, 200) << path << answer.Body;
        return engine::ParseJson(answer.Body).Value;
    }
    // Logs in to an account at an outside service; a new name makes a new account. Returns the account's id and token,
    // as the other calls expect them.
    Json LogIn(const Player& player, const std::string& name, const std::string& password) {
        const Json login =
            Ask(player, Endpoints::SERVICE_LOGIN, Json::Object({{"S", 0}, {"N", name}, {"PW", password}}));
        return Json::Object({{"FI", login["ID"]}, {"T", login["T"]}});
    }

    server::GameServer game{engine::Files::Data(), "key"};
};

TEST_F(Accounts, ANewNameThatTwoPlayersTakeAtOnceGoesToOneOfThem) {
    const Player ann = Play(), ben = Play();
    std::string annsToken, bensToken;
    std::jthread other([&] { bensToken = LogIn(ben, "new@home", "bens secret")["T"].AsString(); });
    annsToken = LogIn(ann, "new@home", "anns secret")["T"].AsString();
    other.join();
    EXPECT_NE(annsToken.empty(), bensToken.empty());
}

TEST_F(Accounts, ANewPhoneGetsThePlayerOnlyAfterALoginToHisAccount) {
    const Player ann = Play(), thief = Play(), newPhone = Play();
    const Json annsLogin = LogIn(ann, "ann@home", "secret");
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, annsLogin)["_id"].AsString(), "") << "no player is linked yet";
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, annsLogin)["M"].AsString(), "ok");

    EXPECT_EQ(LogIn(thief, "ann@home", "guess")["T"].AsString(), "");
    constexpr const char* WantsPassword = "R";  // the password of the player who is linked to the account
    Json forged = LogIn(thief, "thief", "secret");
    forged.Set("FI", annsLogin["FI"]);  // the id of Ann's account with the thief's token
    forged.Set(WantsPassword, true);
    for (const char* path : {Endpoints::ORVEL_GET_ACCOUNT, Endpoints::ORVEL_UPDATE_ACCOUNT, Endpoints::ORVEL_UNLINK}) {
        const Json answer = Ask(thief, path, forged);
        EXPECT_FALSE(answer.Has("_id"));
        EXPECT_NE(answer["M"].AsString(), "ok");
    }

    Json loginOnNewPhone = LogIn(newPhone, "Ann@home", "secret");
    const Json seen = Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, loginOnNewPhone);
    EXPECT_EQ(seen["_id"].AsString(), ann.Id);
    EXPECT_FALSE(seen.Has("A")) << "the password comes only when it is asked for";
    loginOnNewPhone.Set(WantsPassword, true);
    const std::string password = Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, loginOnNewPhone)["A"]["PW"].AsString();
    EXPECT_EQ(Play(ann.Id, password).Id, ann.Id);
    EXPECT_NE(Play(ann.Id, password + "x").Id, ann.Id);

    server::Clock::Skipped = 40 * 86400;
    EXPECT_FALSE(Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, loginOnNewPhone).Has("_id"))
        << "a token lasts for 30 days";
}

// Each login to the account gives the device a new password for the player. The server keeps the hundred passwords that
// were made or used last.
TEST_F(Accounts, APhoneThatIsUsedStaysLoggedInHoweverOftenATabletLogsIn) {
    const Player ann = Play(), tablet = Play();
    Json annsLogin = LogIn(ann, "ann@home", "secret");
    Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, annsLogin);
    annsLogin.Set("R", true);  // asks for a new password
    const auto newPassword = [&] { return Ask(tablet, Endpoints::ORVEL_GET_ACCOUNT, annsLogin)["A"]["PW"].AsString(); };
    const std::string phonesPassword = newPassword();
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 60; ++i) newPassword();
        ASSERT_EQ(Play(ann.Id, phonesPassword).Id, ann.Id) << round;
    }
}

TEST_F(Accounts, ALoginThatIsUsedEveryMonthDoesntEnd) {
    const Player ann = Play();
    const Json annsLogin = LogIn(ann, "ann@home", "secret");
    Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, annsLogin);
    for (const int days : {20, 40, 60}) {
        server::Clock::Skipped = days * 86400;
        EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, annsLogin)["_id"].AsString(), ann.Id) << days;
    }
    // Another login, while the clock is wrong by a year, doesn't end it either.
    server::Clock::Skipped = 400 * 86400;
    LogIn(ann, "ben@home", "secret");
    server::Clock::Skipped = 60 * 86400;
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, annsLogin)["_id"].AsString(), ann.Id);
}

TEST_F(Accounts, OneAddressCantTakeAllNames) {
    const Player ann = Play();
    int made = 0;
    const auto take = [&] { made += LogIn(ann, "ann" + std::to_string(made), "secret")["T"].AsString() != ""; };
    for (int i = 0; i < 45; ++i) take();
    EXPECT_EQ(made, 40) << "the limit for ten minutes";
    server::Clock::Skipped = 3600;
    for (int i = 0; i < 15; ++i) take();
    EXPECT_EQ(made, 50) << "the limit for a day";
    EXPECT_NE(LogIn(ann, "ann0", "secret")["T"].AsString(), "") << "an account that exists still opens";
}

TEST_F(Accounts, PasswordsCantBeGuessed) {
    const Player ann = Play(), thief = Play();
    ASSERT_NE(LogIn(ann, "ann@home", "secret")["T"].AsString(), "");
    const auto opensFrom = [&](const char* address, const std::string& password) {
        const Json login = Json::Object({{"D", Json::Object({{"S", 0}, {"N", "ann@home"}, {"PW", password}})}});
        return engine::ParseJson(game.Handle(Endpoints::SERVICE_LOGIN, thief.Token, login.Text(), address).Body)
                   .Value["T"]
                   .AsString() != "";
    };
    for (int i = 0; i < 5; ++i) EXPECT_FALSE(opensFrom("there", "guess"));
    EXPECT_TRUE(opensFrom("there", "secret")) << "a few slips are forgiven";
    for (int i = 0; i < 5; ++i) EXPECT_FALSE(opensFrom("there", "guess"));
    EXPECT_FALSE(opensFrom("there", "secret")) << "after ten wrong passwords, even the right one is refused";
    EXPECT_TRUE(opensFrom("home", "secret")) << "the account's owner, at another address, isn't kept out";
    server::Clock::Skipped = 3600;
    EXPECT_TRUE(opensFrom("there", "secret"));
    for (int i = 0; i < 100; ++i, server::Clock::Skipped += 600) opensFrom("there", "guess");
    EXPECT_FALSE(opensFrom("there", "secret")) << "after so many guesses, the address is refused for a whole day";
    EXPECT_TRUE(opensFrom("home", "secret"));
    server::Clock::Skipped += 86400;
    EXPECT_TRUE(opensFrom("there", "secret"));
}

TEST_F(Accounts, ALoginMovesToAnotherPlayerOnlyWhenItsPresentOwnerIsNamed) {
    const Player ada = Play(), bob = Play();
    const Json login = LogIn(ada, "ada@home", "secret");
    const auto isDone = [&](const Player& player, const char* path, const Json& data) {
        return Ask(player, path, data)["M"].AsString() == "ok";
    };
    const auto owner = [&] { return Ask(bob, Endpoints::ORVEL_GET_ACCOUNT, login)["_id"].AsString(); };
    EXPECT_TRUE(isDone(ada, Endpoints::ORVEL_UPDATE_ACCOUNT, login));
    EXPECT_FALSE(isDone(bob, Endpoints::ORVEL_UPDATE_ACCOUNT, login));
    EXPECT_FALSE(isDone(bob, Endpoints::ORVEL_UNLINK, login));
    EXPECT_EQ(owner(), ada.Id);
    Json loginNamingAda = login;
    loginNamingAda.Set("O", ada.Id);  // names the owner
    EXPECT_TRUE(isDone(bob, Endpoints::ORVEL_UNLINK, loginNamingAda));
    EXPECT_TRUE(isDone(bob, Endpoints::ORVEL_UPDATE_ACCOUNT, login));
    EXPECT_FALSE(isDone(bob, Endpoints::ORVEL_UNLINK, loginNamingAda)) << "Ada no longer owns the login";
    EXPECT_EQ(owner(), bob.Id);
}

TEST_F(Accounts, TheProgressOfAnAchievementNeverFalls) {
    const Player ann = Play();
    const auto report = [&](const char* id, int percent) {
        Ask(ann, Endpoints::SERVICE_ACHIEVE, Json::Object({{"ID", id}, {"P", percent}}));
    };
    report("trophies-100", 100);
    report("trophies-100", 20);
    const Json all = Ask(ann, Endpoints::SERVICE_ACHIEVEMENTS, Json::Object());
    ASSERT_EQ(all.Size(), 1u);
    EXPECT_EQ(all[0]["P"].AsNumber(), 100);
}

TEST_F(Accounts, TheTrophyBoardShowsEachPlayersBestScoreThatCanHaveBeenWon) {
    const Player ann = Play(), ben = Play();
    const auto report = [&](const Player& player, std::int64_t score) {
        Ask(player, Endpoints::SERVICE_SCORE, Json::Object({{"S", score}}));
    };
    const auto board = [&](const Player& player) {
        return engine::FromJson<std::vector<vexa::TrophyScoreDTO>>(
            Ask(player, Endpoints::SERVICE_BOARD, Json::Object()));
    };
    const std::size_t madeUpPeople = board(ann).size();  // the server lets them compete with the players
    EXPECT_GT(madeUpPeople, 10u);
    report(Play(), 9'000'000'000);
    EXPECT_LT(board(ben)[0].Score, 50000) << "a new player can't have won nine billion trophies";
    server::Clock::Skipped += 1'000'000;  // long enough to win 100000 trophies
    // Without as many trophies in Ann's record, the new start below would remove her score.
    Ask(ann, Endpoints::SYNC_PLAYER, Json::Object({{"_id", ann.Id}, {"P", Json::Object({{"T", 100000}})}}));
    report(ann, 100000);
    report(ann, 5);
    report(ben, -1);
    report(ben, 1);
    EXPECT_EQ(board(ben).front().PlayerId, ann.Id);
    EXPECT_EQ(board(ben).front().Score, 100000) << "the lower score that came later doesn't count";
    EXPECT_EQ(board(ben).back().PlayerId, ben.Id) << "each player sees himself, however low his place is";
    EXPECT_GT(board(ben).back().Place, static_cast<int>(madeUpPeople));

    // An earlier version of the server kept scores that nobody can have won. A new start removes them.
    server::Database base(engine::Files::Data() / "players.sqlite");
    base.Run("UPDATE trophy_scores SET score = 9000000000 WHERE player = ?", {ben.Id});
    EXPECT_GT(board(ann).size(), 10u) << "with such a score, the board can still be read";
    const server::GameServer restarted(engine::Files::Data(), "key");
    EXPECT_EQ(board(ann).front().PlayerId, ann.Id);
}

}  // namespace
