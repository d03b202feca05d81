#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "protocol/ServiceRecords.h"
#include "server/Clock.h"
#include "server/calls/GameServer.h"

using engine::Json;
using vexa::Endpoints;

namespace {

class Accounts : public testing::Test {
protected:
    struct Player {
        std::string Id, Token;
    };
    Player Play(const std::string& id = "", const std::string& password = "") {
        const Json login = Json::Object({{"D", Json::Object({{"_id", id}, {"PPW", password}, {"PW", "key"}})}});
        const Json record = engine::ParseJson(game.Handle(Endpoints::LOGIN, "", login.Text()).Body).Value;
        return {record["_id"].AsString(), record["AD"]["T"].AsString()};
    }
    Json Ask(const Player& player, const char* path, const Json& data) {
        const auto answer = game.Handle(path, player.Token, Json::Object({{"D", data}}).Text());
        EXPECT_EQ(answer.Status, 200) << path << answer.Body;
        return engine::ParseJson(answer.Body).Value;
    }
    // The account at the outside service, with its token, as account calls name it.
    Json LogIn(const Player& player, const std::string& name, const std::string& password) {
        const Json login =
            Ask(player, Endpoints::SERVICE_LOGIN, Json::Object({{"S", 0}, {"N", name}, {"PW", password}}));
        return Json::Object({{"FI", login["ID"]}, {"T", login["T"]}});
    }

    server::GameServer game{engine::Files::Data(), "key"};
};

TEST_F(Accounts, GoToOneOfTwoWhoTakeANewNameAtOnce) {
    const Player ann = Play(), ben = Play();
    std::string annsToken, bensToken;
    std::jthread other([&] { bensToken = LogIn(ben, "new@home", "bens secret")["T"].AsString(); });
    annsToken = LogIn(ann, "new@home", "anns secret")["T"].AsString();
    other.join();
    EXPECT_NE(annsToken.empty(), bensToken.empty());
}

TEST_F(Accounts, AreHandedOverOnlyAgainstTheServicesToken) {
    const Player ann = Play(), thief = Play(), newPhone = Play();
    const Json mine = LogIn(ann, "ann@home", "secret");
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, mine)["_id"].AsString(), "");
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, mine)["M"].AsString(), "ok");

    EXPECT_EQ(LogIn(thief, "ann@home", "guess")["T"].AsString(), "");
    Json forged = LogIn(thief, "thief", "secret");
    forged.Set("FI", mine["FI"]);  // her id with his own token
    forged.Set("R", true);
    for (const char* path : {Endpoints::ORVEL_GET_ACCOUNT, Endpoints::ORVEL_UPDATE_ACCOUNT, Endpoints::ORVEL_UNLINK}) {
        const Json answer = Ask(thief, path, forged);
        EXPECT_FALSE(answer.Has("_id"));
        EXPECT_NE(answer["M"].AsString(), "ok");
    }

    Json again = LogIn(newPhone, "Ann@home", "secret");
    const Json seen = Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, again);
    EXPECT_EQ(seen["_id"].AsString(), ann.Id);
    EXPECT_FALSE(seen.Has("A")) << "looking at it gives no password";
    again.Set("R", true);
    const std::string password = Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, again)["A"]["PW"].AsString();
    EXPECT_EQ(Play(ann.Id, password).Id, ann.Id);
    EXPECT_NE(Play(ann.Id, password + "x").Id, ann.Id);

    server::Clock::Skipped = 40 * 86400;
    EXPECT_FALSE(Ask(newPhone, Endpoints::ORVEL_GET_ACCOUNT, again).Has("_id")) << "tokens end";
}

TEST_F(Accounts, OpenForAllDevicesHoweverOftenOneOfThemComesBack) {
    const Player ann = Play(), tablet = Play();
    Json mine = LogIn(ann, "ann@home", "secret");
    Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, mine);
    mine.Set("R", true);
    const auto recover = [&] { return Ask(tablet, Endpoints::ORVEL_GET_ACCOUNT, mine)["A"]["PW"].AsString(); };
    const std::string phone = recover();
    for (int day = 0; day < 3; ++day) {
        for (int i = 0; i < 60; ++i) recover();
        ASSERT_EQ(Play(ann.Id, phone).Id, ann.Id) << day;
    }
}

TEST_F(Accounts, StayConnectedForPlayersThatComeBackInTime) {
    const Player ann = Play();
    const Json mine = LogIn(ann, "ann@home", "secret");
    Ask(ann, Endpoints::ORVEL_UPDATE_ACCOUNT, mine);
    for (const int days : {20, 40, 60}) {
        server::Clock::Skipped = days * 86400;
        EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, mine)["_id"].AsString(), ann.Id) << days;
    }
    server::Clock::Skipped = 400 * 86400;
    LogIn(ann, "ben@home", "secret");
    server::Clock::Skipped = 60 * 86400;
    EXPECT_EQ(Ask(ann, Endpoints::ORVEL_GET_ACCOUNT, mine)["_id"].AsString(), ann.Id) << "the clock was wrong";
}

TEST_F(Accounts, LeaveNamesToOthers) {
    const Player ann = Play();
    int made = 0;
    const auto take = [&] { made += LogIn(ann, "ann" + std::to_string(made), "secret")["T"].AsString() != ""; };
    for (int i = 0; i < 45; ++i) take();
    EXPECT_EQ(made, 40);
    server::Clock::Skipped = 3600;
    for (int i = 0; i < 15; ++i) take();
    EXPECT_EQ(made, 50);
    EXPECT_NE(LogIn(ann, "ann0", "secret")["T"].AsString(), "") << "who has one comes in";
}

TEST_F(Accounts, CantBeGuessed) {
    const Player ann = Play(), thief = Play();
    ASSERT_NE(LogIn(ann, "ann@home", "secret")["T"].AsString(), "");
    const auto tryFrom = [&](const char* address, const std::string& password) {
        const Json login = Json::Object({{"D", Json::Object({{"S", 0}, {"N", "ann@home"}, {"PW", password}})}});
        return engine::ParseJson(game.Handle(Endpoints::SERVICE_LOGIN, thief.Token, login.Text(), address).Body)
                   .Value["T"]
                   .AsString() != "";
    };
    for (int i = 0; i < 5; ++i) EXPECT_FALSE(tryFrom("there", "guess"));
    EXPECT_TRUE(tryFrom("there", "secret")) << "a few slips are forgiven";
    for (int i = 0; i < 5; ++i) EXPECT_FALSE(tryFrom("there", "guess"));
    EXPECT_FALSE(tryFrom("there", "secret")) << "from now on the right one tells nothing";
    EXPECT_TRUE(tryFrom("home", "secret")) << "its owner isn't kept out";
    server::Clock::Skipped = 3600;
    EXPECT_TRUE(tryFrom("there", "secret"));
    for (int i = 0; i < 100; ++i, server::Clock::Skipped += 600) tryFrom("there", "guess");
    EXPECT_FALSE(tryFrom("there", "secret")) << "who goes on guessing is told nothing for the rest of the day";
    EXPECT_TRUE(tryFrom("home", "secret"));
    server::Clock::Skipped += 86400;
    EXPECT_TRUE(tryFrom("there", "secret"));
}

TEST_F(Accounts, LoseALoginOnlyWhenTheyAreNamed) {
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
    Json agreed = login;
    agreed.Set("O", ada.Id);
    EXPECT_TRUE(isDone(bob, Endpoints::ORVEL_UNLINK, agreed));
    EXPECT_TRUE(isDone(bob, Endpoints::ORVEL_UPDATE_ACCOUNT, login));
    EXPECT_FALSE(isDone(bob, Endpoints::ORVEL_UNLINK, agreed)) << "it is hers no more";
    EXPECT_EQ(owner(), bob.Id);
}

TEST_F(Accounts, KeepAchievementsThatOnlyGrow) {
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

TEST_F(Accounts, StandOnTheTrophyBoardAmongEverybody) {
    const Player ann = Play(), ben = Play();
    const auto report = [&](const Player& player, std::int64_t score) {
        Ask(player, Endpoints::SERVICE_SCORE, Json::Object({{"S", score}}));
    };
    const auto board = [&](const Player& player) {
        return engine::FromJson<std::vector<vexa::TrophyScoreDTO>>(
            Ask(player, Endpoints::SERVICE_BOARD, Json::Object()));
    };
    const std::size_t others = board(ann).size();
    EXPECT_GT(others, 10u);
    report(Play(), 9'000'000'000);
    EXPECT_LT(board(ben)[0].Score, 50000) << "nobody wins so many in a day";
    server::Clock::Skipped += 1'000'000;
    Ask(ann, Endpoints::SYNC_PLAYER, Json::Object({{"_id", ann.Id}, {"P", Json::Object({{"T", 100000}})}}));
    report(ann, 100000);
    report(ann, 5);
    report(ben, -1);
    report(ben, 1);
    EXPECT_EQ(board(ben).front().PlayerId, ann.Id);
    EXPECT_EQ(board(ben).front().Score, 100000) << "a board keeps the best";
    EXPECT_EQ(board(ben).back().PlayerId, ben.Id) << "he finds himself, however far below";
    EXPECT_GT(board(ben).back().Place, static_cast<int>(others));

    // An earlier version kept this.
    server::Database base(engine::Files::Data() / "players.sqlite");
    base.Run("UPDATE trophy_scores SET score = 9000000000 WHERE player = ?", {ben.Id});
    EXPECT_EQ(board(ann).size(), board(ben).size()) << "one wrong score spoils no board";
    server::GameServer healed(engine::Files::Data(), "key");
    EXPECT_EQ(board(ann).front().PlayerId, ann.Id);
}

}  // namespace
