/*
 * Checks the relay's rules for rooms, its timing of links and the UDP link. The room tests fill a
 * Room with Players and change their items or ClientData to see what the helpers answer. The
 * timing test fires the static NetClient events by hand, and LinkTimes picks out those of its own
 * client. The UDP test sends real datagrams to a loopback socket that plays the relay, and runs
 * frames of the World until something arrives.
 */
#include <gtest/gtest.h>

#include <thread>

#include "spare/relay/LinkTimes.h"
#include "spare/relay/RoomHelpers.h"
#include "spare/relay/UdpConnection.h"

namespace vexa::relay {

TEST(Room, ItemsOfAMemberWhoLeavesGoToTheMaster) {
    const auto room = std::make_shared<Room>("race");
    for (const std::uint32_t id : {3u, 5u}) {
        room->Clients.push_back(std::make_shared<Player>(id));
        room->Clients.back()->Room = room;
    }
    room->MasterClientID = 5;
    const Room::Member master = room->Master();
    ASSERT_EQ(master, room->Clients[1]);
    Player& leaver = *room->Clients[0];
    Object& thing = Object::Create("Thing");
    constexpr std::int64_t withObject = 8, withoutObject = 9;
    for (const std::int64_t id : {PlayerItem::CarId, withObject})
        leaver.RegisterItem({.ItemId = id, .Owner = &leaver, .Item = &thing});
    leaver.RegisterItem({.ItemId = withoutObject, .Owner = &leaver});
    EXPECT_EQ(ToString(leaver.PlayerItems.at(withObject)), "8 = Thing");
    EXPECT_EQ(ToString(leaver.PlayerItems.at(withoutObject)), "9 = NULL");
    // Of the leaver's three items only item 8 changes hands: the car stays his, and item 9 has no
    // object.
    MoveItemsToMaster(*room, leaver);
    EXPECT_EQ(master->PlayerItems.size(), 1u);
    EXPECT_EQ(master->PlayerItems.at(withObject).Owner, master.get());
    EXPECT_EQ(leaver.PlayerItems.size(), 2u) << "his car, and the item without an object";
    // Here the member who leaves is the master himself, so source and target are the same map and
    // the item must survive that.
    MoveItemsToMaster(*room, *master);
    EXPECT_EQ(master->PlayerItems.size(), 1u) << "the master's own items stay with him";

    // MoveItemToMaster also moves an item without an object.
    MoveItemToMaster(*room, leaver.PlayerItems.at(withoutObject));
    EXPECT_EQ(master->PlayerItems.at(withoutObject).Owner, master.get());
    EXPECT_EQ(leaver.PlayerItems.size(), 1u);
    World::Instance().Clear();
}

TEST(Room, EachMemberMustBeReady) {
    Room room("party");
    for (const std::uint32_t id : {3u, 5u}) room.Clients.push_back(std::make_shared<Player>(id));
    room.Clients[0]->ClientData.Set("customReady", true);
    // The second member has no customReady at all, and a missing value counts as false.
    EXPECT_FALSE(CheckBooleanOnPlayers(room, "customReady"));
    EXPECT_FALSE(IsAllReady(room));
    room.Clients[1]->ClientData.Set("customReady", true);
    EXPECT_TRUE(CheckBooleanOnPlayers(room, "customReady"));
    EXPECT_TRUE(IsAllReady(room));
    EXPECT_FALSE(HasAnyoneFinished(room));
    // A TotalTime marks a finished race. It blocks the next start although customReady is still
    // true for both.
    room.Clients[1]->ClientData.Set("TotalTime", 60);
    EXPECT_FALSE(IsAllReady(room)) << "the second member isn't back from the last race";
    EXPECT_TRUE(HasAnyoneFinished(room));
    room.Clients[1]->IsGhost = true;
    EXPECT_FALSE(HasAnyoneFinished(room)) << "a ghost's time doesn't count";
    // The member who stays is ready and has no TotalTime, so only the number of members can make
    // this false.
    room.Clients.pop_back();
    EXPECT_FALSE(IsAllReady(room)) << "one member can't race alone";
}

TEST(LinkTimes, TellHowLongTheRelayTookToAnswer) {
    NetClient client, other;
    const LinkTimes times(client);
    NetClient::OnBeginConnect(client, Protocol::Tcp);
    // sleep_for waits at least this long, so the check below can demand 20 ms.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    // The events are static and carry the client they are about. Without comparing it, LinkTimes
    // would stop its clock here.
    NetClient::OnConnected(other, Protocol::Tcp);
    EXPECT_LT(times.ConnectTime(), 0) << "only the other client has connected";
    NetClient::OnConnected(client, Protocol::Tcp);
    EXPECT_GE(times.ConnectTime(), 20);
    NetClient::OnDisconnected(client, DisconnectReason::GRACEFUL);
    EXPECT_FALSE(times.DisconnectedAt) << "only lost links count, not those that the player ends";
    NetClient::OnDisconnected(client, DisconnectReason::SERVER_CLOSED);
    EXPECT_GE(times.DisconnectedAt.value_or(0), times.ConnectedAt);
}

TEST(UdpLink, ReachesTheRelayOnlyFromWithinARoom) {
    asio::io_context context;
    // Port 0 lets the system choose a free port, which the link then gets from local_endpoint().
    asio::ip::udp::socket relay(context, {asio::ip::address_v4::loopback(), 0});
    // A blocking receive would halt the loop in wait, and with it the frames of the World.
    relay.non_blocking(true);
    NetClient client;
    UdpLink link(client, "127.0.0.1", relay.local_endpoint().port());
    // Tries the condition up to 3000 times, with a frame and at least 1 ms after each failure, so
    // it gives up after 3 seconds or more.
    const auto wait = [](const auto& condition) {
        for (int i = 0; i < 3000; ++i) {
            if (condition()) return true;
            World::Instance().Frame(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    };
    ASSERT_TRUE(wait([&] { return link.Udp->IsConnected(); }));
    // HasJoinedRoom isn't set yet. If the link kept this text for later, it would arrive first and
    // break the checks below.
    link.Send({std::string("too early"), Message::RelayPacket});  // is dropped
    client.Me->ID = 7;
    client.Room->HasJoinedRoom = true;
    link.Send({std::string("hello"), Message::RelayPacket});

    std::array<char, 500> bytes;
    std::size_t count = 0;
    ASSERT_TRUE(wait([&] {
        asio::error_code nothingYet;
        // While nothing has come, the call sets the error code and returns 0 instead of throwing,
        // so the wait goes on.
        count = relay.receive(asio::buffer(bytes), 0, nothingYet);
        return count > 0;
    }));
    PacketStream stream;
    stream.Add({bytes.data(), count});
    const auto packets = Message::GetMultiplayerPackets(stream);
    ASSERT_EQ(packets.size(), 1u);
    // The length 9 is given because the text contains zero bytes and would otherwise end after its
    // first byte. The id 7 comes with its lowest byte first.
    EXPECT_EQ(packets[0].Data, std::string("\7\0\0\0hello", 9)) << "the sender's id in four bytes, and his text";

    // An address may also stand where a name is looked up.
    std::string address;
    // The answer comes through the callback, perhaps only in a later frame, so the test waits for
    // it.
    DnsLookup("127.0.0.1", [&](const std::string& found) { address = found; });
    EXPECT_TRUE(wait([&] { return address == "127.0.0.1"; }));
    World::Instance().Clear();
}

}  // namespace vexa::relay
