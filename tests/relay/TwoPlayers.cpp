#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Application.h"
#include "protocol/relay/Asio.h"
#include "protocol/relay/Bytes.h"
#include "relay/link/SocketHelper.h"
#include "relay/room/NetClient.h"
#include "relay/session/GameHelper.h"
#include "server/relay/RelayServer.h"

using namespace vexa;
using namespace vexa::relay;

struct TwoPlayers : testing::Test {
    TwoPlayers() {
        Application::SetHeadless(true);
        SetLogLevel(LogLevel::Error);
    }
    ~TwoPlayers() override {
        First.reset();
        Second.reset();
        World::Instance().Clear();
        SetLogLevel(LogLevel::Info);
    }

    // Frames until that holds; false when it takes too long.
    template <class Condition>
    static bool Until(Condition condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            World::Instance().Frame(1 / 60.0f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    static std::size_t Members(const NetClient& client) { return client.Room->Clients.size(); }

    void Meet() {
        for (NetClient* client : {First.get(), Second.get()}) {
            client->Connect({"127.0.0.1", Relay.Port(), "lobby", Json::Object({{"is_ranked", false}})});
            ASSERT_TRUE(Until([=] { return client->Room->HasJoinedRoom; }));
        }
        ASSERT_TRUE(Until([this] { return Members(*First) == 2; }));
    }

    server::RelayServer Relay;
    std::unique_ptr<NetClient> First = std::make_unique<NetClient>(), Second = std::make_unique<NetClient>();
};

TEST_F(TwoPlayers, SeeEachOtherAndTheSameData) {
    Meet();
    EXPECT_NE(First->Me->ID, Second->Me->ID);
    EXPECT_TRUE(First->Me->IsMaster());
    EXPECT_EQ(Second->Room->Master()->ID, First->Me->ID);
    EXPECT_EQ(Second->Room->GetPlayer(Second->Me->ID, false), Second->Me);

    First->UpdateRoomData("trackId", "forest_6");
    Second->UpdateClientData("isReady", true);
    Second->UpdateRoomData("trackId", "mine");  // isn't master
    ASSERT_TRUE(Until([this] {
        return Second->Room->RoomData["trackId"].AsString() == "forest_6" &&
               First->Room->GetPlayer(Second->Me->ID, false)->ClientData["isReady"].AsBool();
    }));
    EXPECT_EQ(First->Room->RoomData, Second->Room->RoomData);

    std::vector<std::string> heard;
    const int listener = NetClient::OnDataReceived.Add([&](NetClient& client, Protocol, Message& message) {
        if (message.IsRelay()) heard.push_back((&client == First.get() ? "first " : "second ") + message.Data);
    });
    First->Send({std::string("hello"), Message::RelayPacket});
    ASSERT_TRUE(Until([&] { return !heard.empty() && First->GetPing(); }));
    NetClient::OnDataReceived.Remove(listener);
    EXPECT_EQ(heard, std::vector<std::string>{"second hello"});
    EXPECT_NEAR(First->GetPing()->RealServerTime(), RelayServerClientNetUtils::TimestampSeconds(), 0.5);
}

TEST_F(TwoPlayers, AnotherBecomesMasterWhenTheMasterIsGone) {
    Meet();
    const std::uint32_t gone = First->Me->ID;
    std::string order;
    Second->Room->OnMasterChanged.Add([&](Player* master) { order += master && master->IsMe ? "I lead " : "?"; });
    Second->Room->OnPlayerLeft.Add([&](Player& player) { order += player.ID == gone ? "he left" : "?"; });
    First.reset();
    ASSERT_TRUE(Until([this] { return Members(*Second) == 1; }));
    EXPECT_EQ(order, "I lead he left");
    EXPECT_TRUE(Second->Room->GetPlayer(gone, true));
    Second->UpdateRoomData("trackId", "desert_1");
    EXPECT_EQ(Second->Room->RoomData["trackId"].AsString(), "desert_1");
}

TEST_F(TwoPlayers, TheMasterMayKick) {
    Meet();
    std::string told;
    const int listener = NetClient::OnDataReceived.Add([&](NetClient& client, Protocol, Message& message) {
        if (&client == Second.get() && message.IsCommand()) told = message.Json()["Reason"].AsString();
    });
    const auto kick = [](std::uint32_t id) {
        return Message(Json::Object({{"Kick", static_cast<std::int64_t>(id)}}), Message::CommandPacket);
    };
    Second->Send(kick(First->Me->ID));  // isn't master
    First->Send(kick(Second->Me->ID));
    EXPECT_TRUE(Until([this] { return Members(*First) == 1; }));
    EXPECT_TRUE(Until([&] { return !told.empty(); }));
    NetClient::OnDataReceived.Remove(listener);
}

TEST_F(TwoPlayers, ALostLinkCanBeReplacedAtOnce) {
    Meet();
    int lost = 0;
    const int listener = NetClient::OnDisconnected.Add([&](NetClient& client, DisconnectReason) {
        if (&client != Second.get()) return;
        ++lost;
        client.Reconnect();
    });
    const std::uint32_t before = Second->Me->ID;
    Second->DebugDropConnection();
    EXPECT_TRUE(Until([&] { return Second->Room->HasJoinedRoom && Members(*First) == 2; }));
    NetClient::OnDisconnected.Remove(listener);
    EXPECT_EQ(lost, 1);
    EXPECT_NE(Second->Me->ID, before);
    // A second Connect leaves no member behind.
    Second->Reconnect();
    EXPECT_TRUE(Until([&] { return Second->Room->HasJoinedRoom && Members(*First) == 2; }));
    EXPECT_EQ(SocketHelper::Instance().AllConnections.size(), 2u);
}

TEST_F(TwoPlayers, WhoGivesUpWhileItConnectsNeverJoins) {
    First->Connect({"127.0.0.1", Relay.Port(), "lobby", {}});
    EXPECT_TRUE(First->IsConnectedOrConnecting());
    First->Disconnect(DisconnectReason::GRACEFUL);
    Second->Connect({"127.0.0.1", Relay.Port(), "lobby", {}});
    ASSERT_TRUE(Until([this] { return Second->GetPing() && Second->Room->HasJoinedRoom; }));
    EXPECT_EQ(Members(*Second), 1u);
    EXPECT_FALSE(First->Room->HasJoinedRoom);
    EXPECT_EQ(SocketHelper::Instance().AllConnections.size(), 1u);
}

TEST_F(TwoPlayers, ARefusedLinkFailsOnce) {
    std::string events;
    const int failed = NetClient::OnConnectionFailed.Add([&](NetClient&, Protocol) { events += "failed "; });
    const int ended = NetClient::OnDisconnected.Add([&](NetClient&, DisconnectReason reason) {
        events += reason == DisconnectReason::CONNECTION_FAILED ? "ended" : "?";
    });
    First->Connect({"127.0.0.1", 1, "lobby", {}});
    EXPECT_TRUE(Until([&] { return !First->Tcp; }));
    NetClient::OnConnectionFailed.Remove(failed);
    NetClient::OnDisconnected.Remove(ended);
    EXPECT_EQ(events, "failed ended");
}

// The same in each plain run. For longer hunts: --gtest_filter=*Hostile*:*Mad* --gtest_repeat=1000 --gtest_shuffle
static std::uint64_t Seed() { return 11 + static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed()); }

// What a peer sends who wants to break the others.
static std::string Mutated(Random& random) {
    static const std::string seeds[] = {
        R"({"Room":"lobby","ClientData":{"User":[{"Id":1}]},"UniqueId":"x","RoomData":{"a":[1,2]}})",
        R"({"RoomData":{"a":{"_t":"a","_0":["",1,3]}}})",
        R"({"ID":1,"ClientData":{"a":[[1,2,3]]}})",
        R"({"ClientID":9,"Room":{"Name":"x","MasterClientID":9,"RoomData":{"a":[1]},"Clients":{"9":{"ID":9,"ClientData":{"a":[1]}}}}})",
        R"({"ClientLeft":9,"MasterID":3})",
        R"({"Client":{"ID":3,"ClientData":{"a":[1]},"IsBot":true}})",
        R"({"Kick":2})",
        R"({"ListRooms":"true"})",
        "RPC_\x83\xA4"
        "func\xA1x",
        std::string(20, '\0') + "ITEM_",
    };
    std::string bytes = seeds[random.Range(0, static_cast<int>(std::size(seeds)))];
    for (int change = random.Range(0, 4); change > 0; --change)
        bytes[static_cast<std::size_t>(random.Range(0, static_cast<int>(bytes.size())))] =
            random.Range(0, 2) ? "0129_[]{}\",:a"[random.Range(0, 13)] : static_cast<char>(random.Range(0, 256));
    Message message(bytes, random.Range(0, 3) ? 253 : static_cast<std::uint8_t>(random.Range(250, 256)));
    message.CompressData();
    if (random.Range(0, 10) == 0) message.Data[0] = static_cast<char>(random.Range(0, 256));
    return message.Data;
}

TEST_F(TwoPlayers, AHostileOneDisturbsNobody) {
    SetLogLevel(static_cast<LogLevel>(3));
    Meet();
    Random random(Seed());
    asio::io_context context;
    for (int round = 0; round < 20; ++round) {
        asio::ip::tcp::socket socket(context);
        socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(Relay.Port())});
        asio::error_code closed;
        for (int i = 0; i < 300 && !closed; ++i) asio::write(socket, asio::buffer(Mutated(random)), closed);
    }
    const std::uint32_t second = Second->Me->ID;
    Second->UpdateClientData("isReady", true);
    EXPECT_TRUE(Until([&] {
        const auto seen = First->Room->GetPlayer(second, false);
        return Members(*First) == 2 && seen && seen->ClientData["isReady"].AsBool();
    }));
}

TEST_F(TwoPlayers, ARelayGoneMadIsLeftInPeace) {
    SetLogLevel(static_cast<LogLevel>(3));
    Random random(Seed());
    GameHelper& session = GameHelper::Session();
    asio::io_context context;
    asio::ip::tcp::acceptor mad(context, {asio::ip::make_address("127.0.0.1"), 0});
    for (int round = 0; round < 10; ++round) {
        session.Connect({"127.0.0.1", mad.local_endpoint().port(), "lobby", {}});
        asio::ip::tcp::socket socket(context);
        std::thread accepting([&] { mad.accept(socket); });
        Until([&] { return session.netClient->IsConnected(); });
        accepting.join();
        asio::error_code closed;
        for (int i = 0; i < 500 && !closed; ++i) asio::write(socket, asio::buffer(Mutated(random)), closed);
        socket.close(closed);
        EXPECT_TRUE(Until([&] { return !session.netClient->Tcp; }));
    }
    // The player goes on alone.
    EXPECT_TRUE(session.GetRoom()->isOfflineRoom);
    EXPECT_TRUE(session.GetLocalPlayer()->IsMaster());
}
