#include <poll.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <thread>

#include "benches/Bench.h"
#include "protocol/relay/Asio.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/Message.h"
#include "protocol/relay/PacketStream.h"
#include "protocol/relay/SteadyTime.h"
#include "server/http/OpenFiles.h"
#include "server/relay/RelayServer.h"

using namespace vexa;
using asio::ip::tcp;

namespace {

constexpr int PlayersInRoom = 6;
constexpr int StatesPerSecond = 10;    // how often each player sends the state of his car to the others in his room
constexpr std::size_t StateSize = 74;  // bytes
constexpr double WarmUpSeconds = 2, MeasuredSeconds = 5;

// Some of the players, on a thread of their own. Each state that they send holds the time at which it was sent.
class Crowd {
public:
    // `first` is the number of the first player, counted over all crowds.
    Crowd(int port, int first, int count) : _players(static_cast<std::size_t>(count)) {
        for (int i = 0; i < count; ++i) {
            Player& player = _players[static_cast<std::size_t>(i)];
            // The relay limits what one address may do. So the players of each room have an address of their own.
            const auto room = static_cast<unsigned>((first + i) / PlayersInRoom);
            player.Socket.open(tcp::v4());
            player.Socket.bind({asio::ip::address_v4(asio::ip::address_v4::loopback().to_uint() + room), 0});
            player.Socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(port)});
            player.Socket.set_option(tcp::no_delay(true));
            const engine::Json addsName = engine::Json::Object({{"Name", engine::Json::Array({"x"})}});  // a JsonDelta
            const engine::Json join =
                engine::Json::Object({{"Room", "race" + std::to_string(room)}, {"ClientData", addsName}});
            asio::write(player.Socket, asio::buffer(Message::Framed({join, Message::CommandPacket})));
            player.Socket.non_blocking(true);
        }
        _thread = std::thread([this] { Run(); });
    }
    void Join() { _thread.join(); }

    std::vector<double> Delays;  // milliseconds
    int Served() const {         // players who received at least 98 % of what was sent to them
        const int expected = static_cast<int>(MeasuredSeconds * StatesPerSecond * (PlayersInRoom - 1) * 0.98);
        return static_cast<int>(
            std::ranges::count_if(_players, [=](const Player& player) { return player.Heard >= expected; }));
    }

private:
    struct Player {
        static asio::io_context& Context() {
            static asio::io_context context;
            return context;
        }
        tcp::socket Socket{Context()};
        PacketStream Stream;
        std::uint32_t Id = 0;  // given by the relay; 0 until then
        int Heard = 0;         // states received from others
    };
    static double Now() { return SteadyTime(); }

    void Run() {
        constexpr double LastOnTheirWay = 0.2;  // seconds in which the last measured states can still arrive
        const double start = Now(), end = start + WarmUpSeconds + MeasuredSeconds + LastOnTheirWay;
        const double interval = 1.0 / (StatesPerSecond * static_cast<double>(_players.size()));
        std::vector<pollfd> sockets;
        for (Player& player : _players) sockets.push_back({player.Socket.native_handle(), POLLIN, 0});
        std::size_t sent = 0;
        while (Now() < end) {
            for (; start + static_cast<double>(sent) * interval < Now(); ++sent)
                SendState(_players[sent % _players.size()]);
            poll(sockets.data(), sockets.size(), 0);
            for (std::size_t i = 0; i < sockets.size(); ++i)
                if (sockets[i].revents)
                    Read(_players[i], start + WarmUpSeconds, start + WarmUpSeconds + MeasuredSeconds);
        }
    }

    static void SendState(Player& player) {
        if (player.Id == 0) return;
        std::string state;
        AddBytes(state, player.Id);
        AddBytes(state, std::int64_t{0});  // marks news of where a car is
        AddBytes(state, Now());
        state.resize(state.size() + StateSize - sizeof(double));
        asio::error_code ignored;
        player.Socket.write_some(
            asio::buffer(Message::Framed({state + std::string(Message::CarStateEnd), Message::RelayPacket})), ignored);
    }

    // Only states that were sent between `from` and `to` count.
    void Read(Player& player, double from, double to) {
        std::array<char, 16384> bytes;
        asio::error_code failure;
        player.Stream.Add({bytes.data(), player.Socket.read_some(asio::buffer(bytes), failure)});
        const double now = Now();
        while (const auto packet = player.Stream.Next()) {
            if (packet->Type == Message::CommandPacket && player.Id == 0)
                player.Id = static_cast<std::uint32_t>(
                    engine::ParseJson(*Message::Decompress(packet->Text)).Value["ClientID"].AsInt());
            if (packet->Type != Message::RelayPacket) continue;
            constexpr std::size_t TimeAt = sizeof(std::uint32_t) + sizeof(std::int64_t);  // see SendState
            const double sent = ByteReader(*Message::Decompress(packet->Text), TimeAt).Read<double>();
            if (sent < from || sent >= to) continue;
            ++player.Heard;
            Delays.push_back((now - sent) * 1000);
        }
    }

    std::vector<Player> _players;
    std::thread _thread;
};

struct Result {
    int Served = 0;                 // players, see Crowd::Served
    double SlowestHundredth = 1e9;  // milliseconds: 99 % of the states arrived sooner
};

Result Race(int players) {
    server::AskForOpenFiles();
    const server::RelayServer relay;
    constexpr int threads = 2;
    std::vector<std::unique_ptr<Crowd>> crowds;
    for (int i = 0; i < threads; ++i)
        crowds.push_back(std::make_unique<Crowd>(relay.Port(), i * players / threads, players / threads));
    Result result;
    std::vector<double> delays;
    for (const auto& crowd : crowds) {
        crowd->Join();
        result.Served += crowd->Served();
        delays.insert(delays.end(), crowd->Delays.begin(), crowd->Delays.end());
    }
    if (delays.empty()) return result;
    std::ranges::sort(delays);
    result.SlowestHundredth = delays[delays.size() * 99 / 100];
    return result;
}

const Bench players("relay-players", "players", ">=3000", [] { return static_cast<double>(Race(3000).Served); });
const Bench slowest("relay-p99-ms", "ms", "<20",
                    [] { return MedianOf(3, [] { return Race(3000).SlowestHundredth; }); });

}  // namespace
