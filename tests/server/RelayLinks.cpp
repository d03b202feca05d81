#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "engine/base/Files.h"
#include "protocol/relay/Message.h"
#include "server/Players.h"
#include "server/relay/RelayLink.h"
#include "server/relay/RelayServer.h"
#include "tests/server/FromHome.h"

using engine::Json;
using vexa::Message;

namespace {

// The packet with which a player enters a room.
std::string Join(const std::string& room, const std::string& account = "") {
    const Json data = Json::Object({{"a", Json::Array({1})}});  // any will do, but a player without data isn't let in
    return Message::Framed(
        {Json::Object({{"Room", room}, {"ClientData", data}, {"UniqueId", account}}), Message::CommandPacket});
}

// Waits until no more than `most` of the links are open. The relay may need some time, since it lets a crowd wait while
// others want something. Returns how many links are open then.
std::ptrdiff_t CountOpen(std::vector<asio::ip::tcp::socket>& links, std::ptrdiff_t most) {
    std::ptrdiff_t open = 0;
    for (int i = 0; i < 20000 && (open = std::ranges::count_if(links, &IsOpen)) > most; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return open;
}

// Waits until the relay has handled all packets that the guest has sent. Returns what it has answered.
std::string Settle(asio::ip::tcp::socket& guest) {
    guest.non_blocking(false);
    const std::string anyTime(sizeof(double), ' ');  // a ping holds the sender's time
    asio::write(guest, asio::buffer(Message::Framed({anyTime, Message::PingPacket})));
    std::string heard;
    // The relay answers with a ping, too. The last byte of a packet is its type.
    for (char byte = 0; static_cast<unsigned char>(byte) != Message::PingPacket; heard += byte)
        guest.read_some(asio::buffer(&byte, 1));
    return heard;
}

TEST(RelayLinks, ARelayThatKnowsItsPlayersLetsNobodyElseIn) {
    const std::filesystem::path file = engine::Files::Data() / "players.sqlite";
    server::Database records(file);
    const std::string ann =
        server::Players(records, /*copy=*/"").Register(/*wanted=*/{}, /*now=*/0).Record["_id"].AsString();
    server::RelayRole::PlayersFile = file;
    const server::RelayServer relay;
    asio::io_context context;
    for (const int port : {relay.Port(), relay.ChatPort()})
        for (const std::string& account : {ann, std::string(), std::string("eve")}) {
            auto guest = ConnectFrom(context, "127.0.0.2", port);
            asio::write(guest, asio::buffer(Join("race", account)));
            const bool isIn = Settle(guest).find(static_cast<char>(Message::CommandPacket)) != std::string::npos;
            EXPECT_EQ(isIn, account == ann) << port << account;
        }
    server::RelayRole::PlayersFile.clear();
}

TEST(RelayLinks, AHomeThatSendsManyUnfinishedPacketsLosesSomeLinks) {
    constexpr std::size_t Part = 40'000, Links = 250;  // each link sends so many bytes of an unfinished packet
    static_assert(Part * Links > 2 * server::RelayLink::MostOfHome);
    const server::RelayServer relay("0.0.0.0");
    asio::io_context context;
    auto racer = ConnectFrom(context, "127.0.0.3", relay.Port());
    asio::write(racer, asio::buffer(Join("race") + std::string(Part, 'A')));
    std::vector<asio::ip::tcp::socket> crowd;
    for (std::size_t i = 0; i < Links; ++i) {
        crowd.push_back(ConnectFrom(context, "127.0.0.2", relay.Port()));
        asio::write(crowd.back(), asio::buffer(Join("crowd") + std::string(Part, 'A')));
    }
    constexpr std::ptrdiff_t Most = server::RelayLink::MostOfHome / Part;
    const auto open = CountOpen(crowd, Most);
    EXPECT_LE(open, Most);
    EXPECT_GT(open, Most / 2) << "more than half of the links that fit stay open";
    // The racer from another home sends the last byte of his packet, which is its type. His link still works.
    asio::write(racer, asio::buffer(std::string(1, static_cast<char>(Message::PongPacket))));
    Settle(racer);
}

// Without a limit, a few players who talk much to each other could use up a host's bandwidth.
TEST(RelayLinks, AHomeThatTalksMuchMustWait) {
    constexpr std::size_t Guests = 50;
    const server::RelayServer relay("0.0.0.0");
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> crowd;
    for (std::size_t i = 0; i < Guests; ++i) {
        crowd.push_back(ConnectFrom(context, "127.0.0.2", relay.Port()));
        asio::write(crowd.back(), asio::buffer(Join("crowd")));
        Settle(crowd.back());
    }
    const std::string packet = Message::Framed({std::string(30'000, 'A'), Message::RelayPacket});
    for (int i = 0; i < 3; ++i) asio::write(crowd.front(), asio::buffer(packet));
    const std::size_t onePacketForAll = packet.size() * (Guests - 1);  // bytes; its sender doesn't get it
    const std::size_t heard = Hear(crowd);  // a little more than the packets: guests are also told who has joined
    EXPECT_GE(heard, onePacketForAll) << "all others hear the first packet";
    EXPECT_LT(heard, 2 * onePacketForAll) << "the later packets must wait";
}

TEST(RelayLinks, AHomeHasOnlySoManyLinksAndThoseInRoomsStay) {
    constexpr int Racing = 90, Most = 300;  // links of one home
    const server::RelayServer relay("0.0.0.0");
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> school, crowd;
    for (int i = 0; i < Racing; ++i) {
        school.push_back(ConnectFrom(context, "127.0.0.2", relay.Port()));
        asio::write(school.back(), asio::buffer(Join("race " + std::to_string(i / 6))));
    }
    Settle(school.back());
    for (int i = 0; i < 2 * Most; ++i)
        crowd.push_back(ConnectFrom(context, "127.0.0.2", i % 2 ? relay.ChatPort() : relay.MatchmakingPort()));
    EXPECT_EQ(CountOpen(crowd, Most - Racing), Most - Racing);
    EXPECT_EQ(CountOpen(school, Racing), Racing);
}

}  // namespace
