/*
 * Runs two clients and a relay in one process and checks what each client learns of the other:
 * shared data, a change of master, kicks, and links that are lost, given up or refused. A test
 * acts on one client and then waits with Until, because the effect reaches the other one only over
 * the link. The events of NetClient are static and report both clients, so handlers tell them
 * apart by address where it matters, and are removed before the locals they capture go away.
 */
#include "tests/relay/TwoPlayers.h"

#include "relay/link/SocketHelper.h"

using namespace vexa;
using namespace vexa::relay;

TEST_F(TwoPlayers, SeeEachOtherAndTheSameData) {
    Meet();
    EXPECT_EQ(Relay.SecondsAlone(), 0) << "a relay ends after a while without players, but now it has two";
    EXPECT_NE(First->Me->ID, Second->Me->ID);
    EXPECT_TRUE(First->Me->IsMaster());
    EXPECT_EQ(Second->Room->Master()->ID, First->Me->ID);
    EXPECT_EQ(Second->Room->GetPlayer(Second->Me->ID, Room::OnlyPresent), Second->Me);

    First->UpdateRoomData("trackId", "forest_6");
    Second->UpdateClientData("isReady", true);
    Second->UpdateRoomData("trackId", "mine");  // ignored: only the master may
    ASSERT_TRUE(Until([this] {
        return Second->Room->RoomData["trackId"].AsString() == "forest_6" &&
               First->Room->GetPlayer(Second->Me->ID, Room::OnlyPresent)->ClientData["isReady"].AsBool();
    }));
    // Also shows that the refused "mine" didn't stay behind in the second player's own copy.
    EXPECT_EQ(First->Room->RoomData, Second->Room->RoomData);

    std::vector<std::string> heard;
    const int listener = NetClient::OnDataReceived.Add([&](NetClient& client, Protocol, Message& message) {
        if (message.IsRelay()) heard.push_back((&client == First.get() ? "first " : "second ") + message.Data);
    });
    First->Send({std::string("hello"), Message::RelayPacket});
    // Waits for the ping as well, because it is dereferenced below and isn't there from the start.
    ASSERT_TRUE(Until([&] { return !heard.empty() && First->GetPing(); }));
    NetClient::OnDataReceived.Remove(listener);
    // The relay passes the packet on to the others but not back to its sender, or "first hello"
    // would be here too.
    EXPECT_EQ(heard, std::vector<std::string>{"second hello"});
    EXPECT_NEAR(First->GetPing()->RealServerTime(), RelayServerClientNetUtils::TimestampSeconds(), 0.5);
}

// `--connect [::1]:3000` gives a game such an address.
TEST_F(TwoPlayers, ARelaysAddressMayStandInBrackets) {
    const server::RelayServer relay("::1", AnyFreePort);
    if (relay.Port() == 0) GTEST_SKIP() << "this machine has no IPv6";
    First->Connect({"[::1]", relay.Port(), "lobby", {}});
    EXPECT_TRUE(Until([this] { return First->Room->HasJoinedRoom; }));
    // The client belongs to the fixture and outlives the local `relay`, so it leaves while that
    // relay still exists.
    First->Disconnect(DisconnectReason::GRACEFUL);
}

TEST_F(TwoPlayers, AnotherBecomesMasterWhenTheMasterIsGone) {
    Meet();
    const std::uint32_t gone = First->Me->ID;
    std::string order;
    Second->Room->OnMasterChanged.Add([&](Player* master) { order += master && master->IsMe ? "I lead " : "?"; });
    Second->Room->OnPlayerLeft.Add([&](Player& player) { order += player.ID == gone ? "he left" : "?"; });
    First.reset();
    ASSERT_TRUE(Until([this] { return Members(*Second) == 1; }));
    // The new master is set before the leaving is told, so a handler of OnPlayerLeft already finds
    // the room with its new master.
    EXPECT_EQ(order, "I lead he left");
    EXPECT_TRUE(Second->Room->GetPlayer(gone, Room::AlsoDisconnected));
    Second->UpdateRoomData("trackId", "desert_1");
    // Needs no Until: the master's own change is in his copy of the room at once.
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
    Second->Send(kick(First->Me->ID));  // ignored: only the master may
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
        // Reconnects from inside the event, so the client must already be done with the old link
        // when it tells of the loss.
        client.Reconnect();
    });
    const std::uint32_t before = Second->Me->ID;
    Second->DebugDropConnection();
    EXPECT_TRUE(Until([&] { return Second->Room->HasJoinedRoom && Members(*First) == 2; }));
    // Removed before the second Reconnect, so that this handler can't answer it with yet another
    // one.
    NetClient::OnDisconnected.Remove(listener);
    EXPECT_EQ(lost, 1);
    // To the relay, the new link is a new member with a new number, so an ID must not be kept
    // across a reconnect.
    EXPECT_NE(Second->Me->ID, before);
    // Reconnecting while still connected leaves no member behind.
    Second->Reconnect();
    EXPECT_TRUE(Until([&] { return Second->Room->HasJoinedRoom && Members(*First) == 2; }));
    // One connection for each client: the replaced ones have left the list.
    EXPECT_EQ(SocketHelper::Instance().AllConnections.size(), 2u);
}

TEST_F(TwoPlayers, APlayerThatGivesUpWhileItConnectsNeverJoins) {
    First->Connect({"127.0.0.1", Relay.Port(), "lobby", {}});
    EXPECT_TRUE(First->IsConnectedOrConnecting());
    First->Disconnect(DisconnectReason::GRACEFUL);
    Second->Connect({"127.0.0.1", Relay.Port(), "lobby", {}});
    // The second player connects later. Once he is in the room and has a ping, the first would
    // have shown up too if his attempt had gone on.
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
    First->Connect({"127.0.0.1", /*port=*/1, "lobby", {}});  // no relay listens there
    // Tcp is empty once the attempt has ended, and by then both events have been told.
    EXPECT_TRUE(Until([&] { return !First->Tcp; }));
    NetClient::OnConnectionFailed.Remove(failed);
    NetClient::OnDisconnected.Remove(ended);
    // The exact text checks the order and the number: a second report of the same failure would
    // make it longer.
    EXPECT_EQ(events, "failed ended");
}
