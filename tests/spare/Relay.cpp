#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Random.h"
#include "spare/relay/MessagePack.h"
#include "spare/relay/RPCHelper.h"
#include "spare/relay/RoomHelpers.h"
#include "spare/relay/UdpConnection.h"

namespace vexa::relay {

TEST(RPCHelper, ReachesWhoListensInTheSameScene) {
    RPCHelper calls;
    Json heard;
    const int failing = calls.Hook([](const Json&) { throw std::runtime_error("expected by this test"); }, "honk");
    calls.Hook([&](const Json& parameters) { heard = parameters; }, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("honk", {0.5, "foobar", 32})));
    EXPECT_EQ(heard.Text(), R"([0.5,"foobar",32])");
    calls.UnHook(failing, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("unknown", {})));

    EXPECT_FALSE(calls.Parse({std::string("{}"), Message::CommandPacket}));
    const Json elsewhere = Json::Object({{"func", "honk"}, {"parameters", Json::Array()}, {"scene", "Elsewhere"}});
    EXPECT_FALSE(calls.Parse({"RPC_" + MessagePack::Write(elsewhere), Message::RelayPacket}));
    EXPECT_TRUE(calls.Parse({std::string("RPC_\xC1"), Message::RelayPacket}));  // unreadable: nobody else's either
}

TEST(MessagePack, ValuesSurviveTheBinaryForm) {
    Json large = Json::Array();
    for (int i = 0; i < 70000; ++i) large.Add(i);
    for (const Json& value :
         {ParseJson(R"({"func":"f","parameters":[0.5,"foobar",32,-1,-33,300,null,true,
             70000,-5000000000,{"a":[]}],"scene":""})")
              .Value,
          Json(std::string(40, 'a')), Json(std::string(300, 'b')), Json(std::string(70000, 'c')), large}) {
        const std::string bytes = MessagePack::Write(value);
        EXPECT_EQ(MessagePack::Read(bytes), value);
        EXPECT_FALSE(MessagePack::Read(bytes.substr(0, bytes.size() - 1)));
    }
    EXPECT_FALSE(MessagePack::Read(std::string(100000, '\x91')));                 // lists in lists
    EXPECT_FALSE(MessagePack::Read("\xDD\xFF\xFF\xFF\xFF"));                      // four billion items, it says
    EXPECT_FALSE(MessagePack::Read(std::string("\xCB\x7F\xF0\0\0\0\0\0\0", 9)));  // infinity
}

// As a hostile or broken peer would send them: nothing may be read beyond them, whatever they claim.
TEST(MessagePack, MutatedBytesAreHarmless) {
    Random random(5);
    const std::string whole = MessagePack::Write(
        ParseJson(R"({"a":[2,3,4],"b":{"e":1.5},"t":"01234567890123456789012345678901234567890"})").Value);
    int understood = 0;
    for (int i = 0; i < 20000; ++i) {
        std::string bytes = whole;
        for (int change = random.Range(1, 5); change > 0 && !bytes.empty(); --change) {
            const auto at = static_cast<std::size_t>(random.Range(0, static_cast<int>(bytes.size())));
            if (random.Range(0, 3) == 0)
                bytes.erase(at, static_cast<std::size_t>(random.Range(1, 4)));
            else
                bytes[at] = static_cast<char>(random.Range(0, 256));
        }
        understood += MessagePack::Read(bytes).has_value();
    }
    EXPECT_GT(understood, 100);  // else the changes are too rough to reach the reader
}

TEST(Room, WhatSomebodyLeavesBehindGoesToTheMaster) {
    const auto room = std::make_shared<Room>("race");
    for (const std::uint32_t id : {3u, 5u}) {
        room->Clients.push_back(std::make_shared<Player>(id));
        room->Clients.back()->Room = room;
    }
    room->MasterClientID = 5;
    const Room::Member master = room->Master();
    ASSERT_EQ(master, room->Clients[1]);
    Player& other = *room->Clients[0];
    Object& thing = Object::Create("Thing");
    for (const std::int64_t id : {PlayerItem::CarId, std::int64_t{8}})
        other.RegisterItem({.ItemId = id, .Owner = &other, .Item = &thing});
    other.RegisterItem({.ItemId = 9, .Owner = &other});  // its object is gone
    MoveItemsToMaster(*room, other);
    EXPECT_EQ(master->PlayerItems.size(), 1u);
    EXPECT_EQ(master->PlayerItems.at(8).Owner, master.get());
    EXPECT_EQ(other.PlayerItems.size(), 2u);
    MoveItemsToMaster(*room, *master);
    EXPECT_EQ(master->PlayerItems.size(), 1u);
    MoveItemToMaster(*room, other.PlayerItems.at(9));
    EXPECT_EQ(master->PlayerItems.at(9).Owner, master.get());
    EXPECT_EQ(other.PlayerItems.size(), 1u);
    World::Instance().Clear();
}

TEST(Room, EachMemberMustBeReady) {
    Room room("party");
    for (const std::uint32_t id : {3u, 5u}) room.Clients.push_back(std::make_shared<Player>(id));
    room.Clients[0]->ClientData.Set("customReady", true);
    EXPECT_FALSE(CheckBooleanOnPlayers(room, "customReady"));
    EXPECT_FALSE(IsAllReady(room));
    room.Clients[1]->ClientData.Set("customReady", true);
    EXPECT_TRUE(CheckBooleanOnPlayers(room, "customReady"));
    EXPECT_TRUE(IsAllReady(room));
    room.Clients[1]->ClientData.Set("TotalTime", 60);
    EXPECT_FALSE(IsAllReady(room)) << "comes from a race";
    room.Clients.pop_back();
    EXPECT_FALSE(IsAllReady(room)) << "alone";
}

TEST(UdpLink, ReachesTheRelayOnlyFromWithinARoom) {
    asio::io_context context;
    asio::ip::udp::socket relay(context, {asio::ip::address_v4::loopback(), 0});
    relay.non_blocking(true);
    NetClient client;
    UdpLink link(client, "127.0.0.1", relay.local_endpoint().port());
    const auto wait = [](const auto& condition) {
        for (int i = 0; i < 3000; ++i) {
            if (condition()) return true;
            World::Instance().Frame(0.01f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    };
    ASSERT_TRUE(wait([&] { return link.Udp->IsConnected(); }));
    link.Send({std::string("too early"), Message::RelayPacket});
    client.Me->ID = 7;
    client.Room->HasJoinedRoom = true;
    link.Send({std::string("hello"), Message::RelayPacket});

    std::array<char, 500> bytes;
    std::size_t count = 0;
    ASSERT_TRUE(wait([&] {
        asio::error_code nothingYet;
        count = relay.receive(asio::buffer(bytes), 0, nothingYet);
        return count > 0;
    }));
    PacketStream stream;
    stream.Add({bytes.data(), count});
    const auto packets = Message::GetMultiplayerPackets(stream);
    ASSERT_EQ(packets.size(), 1u);
    EXPECT_EQ(packets[0].Data, std::string("\7\0\0\0hello", 9));

    std::string address;
    DnsLookup("127.0.0.1", [&](const std::string& found) { address = found; });
    EXPECT_TRUE(wait([&] { return address == "127.0.0.1"; }));
    World::Instance().Clear();
}

}  // namespace vexa::relay
