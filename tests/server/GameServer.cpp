#include "server/GameServer.h"

#include <gtest/gtest.h>

#include "backend/ServerAPI.h"
#include "engine/base/Files.h"

using engine::Json;
using vexa::ServerAPI;

namespace {

class Server : public testing::Test {
protected:
    struct Player {
        std::string Id, Token, Password;
    };
    static std::string Login(const std::string& id, const std::string& password, const std::string& key = "key") {
        return Json::Object({{"D", Json::Object({{"_id", id}, {"PPW", password}, {"PW", key}})}}).Text();
    }
    static Player Read(const server::GameServer::Answer& answer) {
        const Json json = engine::ParseJson(answer.Body).Value;
        return {json["_id"].AsString(), json["AD"]["T"].AsString(), json["A"]["PW"].AsString()};
    }
    Player Join() { return Read(game.Handle(ServerAPI::LOGIN, "", Login("", ""))); }
    Json Ask(const Player& player, const char* path, const std::string& data, int status = 200) {
        const auto answer = game.Handle(path, player.Token, R"({"$id":"1","D":)" + data + "}");
        EXPECT_EQ(answer.Status, status) << path << answer.Body;
        return engine::ParseJson(answer.Body).Value;
    }

    server::GameServer game{engine::Files::Data(), "key"};
};

TEST_F(Server, LetsInWhoKnowsThePassword) {
    const Player ann = Join();
    EXPECT_EQ(game.Handle(ServerAPI::LOGIN, "", Login("", "", "wrong")).Status, 401);
    EXPECT_EQ(game.Handle(ServerAPI::LOGIN, "", Login(ann.Id, "")).Status, 401);
    EXPECT_EQ(game.Handle(ServerAPI::LOGIN, "", Login(ann.Id, ann.Password + "x")).Status, 401);
    const Player again = Read(game.Handle(ServerAPI::LOGIN, "", Login(ann.Id, ann.Password)));
    EXPECT_EQ(again.Id, ann.Id);
    EXPECT_EQ(again.Password, ann.Password);
    Ask(ann, ServerAPI::GET_PLAYER, "{}", 401);  // an older token
    Ask(again, ServerAPI::GET_PLAYER, "{}");
}

TEST_F(Server, GoesOnWithTheCopyOfDamagedRecords) {
    const std::filesystem::path folder = engine::Files::Data() / "damaged";
    Player ann;
    {
        server::GameServer first(folder, "key");
        ann = Read(first.Handle(ServerAPI::LOGIN, "", Login("", "")));
        first.KeepCopy();
    }
    engine::Files::Write(folder / "players.sqlite", std::string(20000, 'x'));
    server::GameServer again(folder, "key");
    EXPECT_EQ(Read(again.Handle(ServerAPI::LOGIN, "", Login(ann.Id, ann.Password))).Id, ann.Id);
    EXPECT_TRUE(std::filesystem::exists(folder / "players.sqlite.damaged"));
}

TEST_F(Server, MergesPartsIntoTheRecord) {
    const Player ann = Join();
    const std::string id = R"({"_id":")" + ann.Id + R"(",)";
    Ask(ann, ServerAPI::SYNC_PLAYER,
        id + R"("CV":12,"W":{"$id":"3","C":[{"$id":"4","T":"SC","A":5},{"T":"HC","A":1}],"BD":"1"}})");
    Ask(ann, ServerAPI::SYNC_PLAYER, id + R"("W":{"BD":"2"},"JD":{"PS":"s"},"PD":{"N":"Ann","IC":true,"I":99}})");
    const Json record = Ask(ann, ServerAPI::SYNC_PLAYER,
                            id + R"("W":{"C":[{"T":"SC","A":7}]},"JD":{"PS":null,"RT":"r"},"A":{"PW":"x"}})");
    EXPECT_EQ(record["W"].Text(), R"({"C":[{"T":"SC","A":7}],"BD":"2"})");
    EXPECT_EQ(record["JD"].Text(), R"({"PS":"s","RT":"r"})");
    EXPECT_EQ(record["PD"]["N"].AsString(), "Ann");
    EXPECT_FALSE(record["PD"]["IC"].AsBool()) << "only the server says who cheats";
    EXPECT_EQ(record["PD"]["I"].AsInt(), 1);
    EXPECT_FALSE(record["A"].Has("PW"));
}

TEST_F(Server, KeepsPlayersApart) {
    const Player ann = Join(), bob = Join();
    Ask(bob, ServerAPI::SYNC_PLAYER, R"({"_id":")" + ann.Id + R"(","W":{"BD":"stolen"}})", 401);
    Ask(ann, ServerAPI::SYNC_PLAYER,
        R"({"_id":")" + ann.Id + R"(","PD":{"N":"Ann"},"W":{"BD":"secret"},"A":{"FI":"secret"}})");
    const std::string wanted =
        R"({"_id":")" + ann.Id + R"(","PI":")" + ann.Id + R"(","N":"ann","L":9,"S":0,"T":0,"CC":null})";
    for (const char* path : {ServerAPI::PLAYERCARD, ServerAPI::PLAYER_CHECK_DUPLICATE, ServerAPI::TOP_PLAYERS,
                             ServerAPI::GET_PLAYER, ServerAPI::ORVEL_GET_ACCOUNT}) {
        const std::string seen = Ask(bob, path, wanted).Text();
        for (const std::string& secret : {std::string("secret"), ann.Password, ann.Token})
            EXPECT_EQ(seen.find(secret), seen.npos) << path << seen;
    }
    EXPECT_EQ(Ask(bob, ServerAPI::PLAYERCARD, wanted)["PD"]["N"].AsString(), "Ann");
    const auto stored = engine::Files::Read(engine::Files::Data() / "players.sqlite-wal").value_or("");
    EXPECT_EQ(stored.find(ann.Password), stored.npos);
    EXPECT_EQ(stored.find(ann.Token), stored.npos);
}

TEST_F(Server, RefusesWhatMakesNoSense) {
    const Player ann = Join();
    const std::string id = R"({"_id":")" + ann.Id + R"(",)";
    Ask(ann, "/api/nowhere", "{}", 400);
    Ask(ann, ServerAPI::SYNC_PLAYER, id + R"("W":"rich"})", 400);
    Ask(ann, ServerAPI::SYNC_PLAYER, id + R"("P":{"T":"many"}})", 400);
    Ask({}, ServerAPI::GET_PLAYER, "{}", 401);
    for (const std::string& body : {std::string(), std::string("{"), std::string(100000, '['), std::string("[1]")})
        EXPECT_GE(game.Handle(ServerAPI::SYNC_PLAYER, ann.Token, body).Status, 400);
    EXPECT_EQ(engine::ParseJson(game.Handle("/api", "", "").Body).Value["errorType"].AsInt(), 1);
}

TEST_F(Server, KeepsTheBestLapOfEverybody) {
    const Player ann = Join(), bob = Join();
    const auto send = [&](const Player& player, const char* pool, const char* time, int status = 200) {
        return Ask(player, ServerAPI::EVENT_SEND_GHOST,
                   std::string(R"({"ghost":{"T":)") + time + R"(,"GD":"lap )" + time + R"(","ED":{"PID":")" + pool +
                       R"("},"PD":{"_id":"somebody else"}},"sendLeaderboards":true})",
                   status);
    };
    const std::size_t shipped = Ask(ann, ServerAPI::EVENT_GET_LEADERBOARD, R"({"PID":"desert_1"})").Size();
    EXPECT_GT(shipped, 0u);
    send(bob, "desert_1", "20.5");
    send(ann, "desert_1", "20.25");
    const Json board = send(ann, "desert_1", "21");
    ASSERT_EQ(board.Size(), shipped + 2);
    EXPECT_EQ(board[0]["PD"]["_id"].AsString(), ann.Id);
    EXPECT_EQ(board[0]["T"].AsNumber(), 20.25) << "a slower lap changes nothing";
    EXPECT_FALSE(board[0].Has("GD"));
    const Json laps = Ask(bob, ServerAPI::EVENT_GHOSTS_WITH_IDS, R"({"PID":"desert_1","GID":[")" + ann.Id + R"("]})");
    ASSERT_EQ(laps.Size(), 1u);
    EXPECT_EQ(laps[0]["GD"].AsString(), "lap 20.25");
    send(ann, "nowhere", "20", 400);
    send(ann, "desert_1", "0", 400);
    send(ann, "desert_1", "1e300", 400);
}

}  // namespace
