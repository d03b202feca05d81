#include "core/values/EnvironmentSettings.h"
#include "multiplayer/MultiplayerData.h"
#include "protocol/relay/Asio.h"
#include "protocol/relay/Bytes.h"
#include "relay/session/Chat.h"
#include "relay/session/GameHelper.h"
#include "relay/session/MatchmakingHelper.h"
#include "server/relay/RelayLink.h"
#include "tests/relay/TwoPlayers.h"

using namespace vexa;
using namespace vexa::relay;
using asio::ip::tcp;

// A plain run always sends the same packets. `tools/hunt 60` sends new ones for an hour.
static std::uint64_t Seed() { return 11 + static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed()); }

static std::string CarState() {
    MultiplayerData state;
    state.Timestamp = 12;
    state.Position = {1, 2, 3};
    std::string bytes;
    AddBytes(bytes, std::uint32_t{9});  // the driver
    AddBytes(bytes, std::int64_t{0});   // marks news of where a car is
    return bytes + state.GetBytes() + std::string(Message::CarStateEnd);
}

// A packet with random damage, as a peer may send it to break the game or the relay of others.
static std::string Mutated(Random& random) {
    struct Sample {
        int Type;
        std::string Bytes;
    };
    constexpr int Command = Message::CommandPacket, Relay = Message::RelayPacket;
    static const Sample samples[] = {
        {Command, R"({"Room":"lobby","ClientData":{"User":[{"Id":1}]},"UniqueId":"x","RoomData":{"a":[1,2]}})"},
        {Command, R"({"Room":"1/x","ClientData":{"User":[{"Id":1}]},"RoomData":{"is_ranked":true,"trackId":"x"}})"},
        {Command, R"({"Room":"1-x","ClientData":{"User":[{"Id":1}],"Pings":[[{"Host":"x","Id":1,"Ping":9}]]}})"},
        {Command, R"({"RoomData":{"a":{"_t":"a","_0":["",1,3]}}})"},
        {Command, R"({"RoomData":{"Results":[[{"ClientID":9,"TotalTime":61.5,"Placement":1}]],"spawnOrder":[[9]]}})"},
        {Command, R"({"ID":1,"ClientData":{"a":[[1,2,3]],"TotalTime":[61.5],"LapTimes":[[30,31.5]]}})"},
        {Command,
         R"({"ClientID":3,"Room":{"Name":"x","MasterClientID":9,"RoomData":{"a":[1]},"Clients":{"9":{"ID":9,"ClientData":{"a":[1]}}}}})"},
        {Command, R"({"ClientLeft":9,"MasterID":3})"},
        {Command, R"({"Client":{"ID":9,"ClientData":{"a":[1]},"IsBot":true}})"},
        {Command, R"({"Kick":2})"},
        {Command, R"({"Kicked":true,"Reason":"x"})"},
        {Command, R"({"ListRooms":"true"})"},
        {Command,
         R"({"Game":{"Room":"1/x","MatchFound":true,"Server":{"Id":1,"Host":"127.0.0.1","GamePort":1}},"Clients":[1,2]})"},
        {Relay, R"({"MessageType":0,"Timestamp":"2026-05-17T08:30:00Z","Username":"Ada","Content":"Hello"})"},
        {Relay,
         "RPC_\x83\xA4"
         "func\xA1x"},  // the beginning of a call, as MessagePack
        {Relay, CarState()},
        {Relay, CarState()},  // twice as often as the others
        {Message::CarKilled, std::string("\x09\0\0\0\0\0\0\0\x02\0", 10)},
        {Message::PingPacket, std::string(16, '\0')},
    };
    const Sample& sample = samples[random.Range(0, static_cast<int>(std::size(samples)))];
    std::string bytes = sample.Bytes;
    for (int change = random.Range(0, 4); change > 0; --change) {
        constexpr char LettersOfJson[] = "0129_[]{}\",:a";
        constexpr int Letters = static_cast<int>(std::string_view(LettersOfJson).size());
        const int letter = random.Range(0, 2) ? LettersOfJson[random.Range(0, Letters)] : random.Range(0, 256);
        bytes[static_cast<std::size_t>(random.Range(0, static_cast<int>(bytes.size())))] = static_cast<char>(letter);
    }
    if (random.Range(0, 20) == 0) bytes.resize(static_cast<std::size_t>(random.Range(0, 100)));
    constexpr int LowestType = Message::MaxMessageByte + 1;  // smaller bytes are a packet's text
    const int type = random.Range(0, 20) ? sample.Type : random.Range(LowestType, 256);
    std::string framed = Message::Framed({bytes, static_cast<std::uint8_t>(type)});
    // Framed has turned the bytes into Base64 text. Now and then, this text is damaged, too.
    if (random.Range(0, 50) == 0) framed[0] = static_cast<char>(random.Range(0, 256));
    return framed;
}

static void Pester(tcp::socket& socket, Random& random, int packets) {
    asio::error_code closed;
    for (int i = 0; i < packets && !closed; ++i) asio::write(socket, asio::buffer(Mutated(random)), closed);
}

struct Hostile : TwoPlayers {
    // Above all levels: the complaints about bad packets are expected.
    Hostile() { SetLogLevel(static_cast<LogLevel>(3)); }

    Random Chances{Seed()};
    asio::io_context Context;
};

TEST_F(Hostile, NonsenseFromAPlayerDisturbsNobody) {
    Meet();
    for (int round = 0; round < 24; ++round) {
        tcp::socket socket(Context);
        const int ports[] = {Relay.Port(), Relay.MatchmakingPort(), Relay.ChatPort()};
        socket.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(ports[round % 3])});
        Pester(socket, Chances, 300);
    }
    const std::uint32_t second = Second->Me->ID;
    Second->UpdateClientData("isReady", true);
    EXPECT_TRUE(Until([&] {
        const auto seen = First->Room->GetPlayer(second, Room::OnlyPresent);
        return Members(*First) == 2 && seen && seen->ClientData["isReady"].AsBool();
    }));
}

// The first member tells 20 KB about himself. The second one sends small packets, and gets all of that for each.
TEST_F(Hostile, APlayerThatAsksTooMuchIsDisconnected) {
    const std::string talker = R"({"Room":"x","ClientData":{"a":[")" + std::string(20000, 'x') + "\"]}}";
    const std::string visitor =
        Message::Framed({std::string(R"({"Room":"x","ClientData":{"a":[1]}})"), Message::CommandPacket});
    const tcp::endpoint place(asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(Relay.Port()));
    tcp::socket first(Context), second(Context);
    first.connect(place);
    asio::write(first, asio::buffer(Message::Framed({talker, Message::CommandPacket})));
    char answer[1000];
    first.read_some(asio::buffer(answer));
    second.connect(place);
    asio::error_code closed;
    constexpr int Requests = 2000;  // their answers would have 40 MB
    for (int i = 0; i < Requests && !closed; ++i) asio::write(second, asio::buffer(visitor), closed);
    std::size_t heard = 0;
    while (!closed)  // until the relay hangs up
        heard += second.read_some(asio::buffer(answer), closed);
    EXPECT_LT(heard, 20u << 20);
}

// The link answers pings, but never joins a room.
TEST_F(Hostile, ALinkThatOnlyHoldsAPlaceLosesIt) {
    Meet();
    tcp::socket idle(Context);
    idle.connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(Relay.ChatPort())});
    const double longest = server::RelayLink::LongestIdling.exchange(0.1);
    const std::string ping = Message::Framed({std::string(8, '\0'), Message::PingPacket});
    asio::error_code closed;
    EXPECT_TRUE(Until([&] {
        asio::write(idle, asio::buffer(ping), closed);
        return bool(closed);
    }));
    server::RelayLink::LongestIdling = longest;
    EXPECT_EQ(Members(*First), 2u);
}

// The relay accepts the link, but never sends anything.
TEST_F(Hostile, ASilentRelayCountsAsLost) {
    tcp::acceptor silent(Context, {asio::ip::make_address("127.0.0.1"), 0});
    const double longest = std::exchange(SocketConnection::LongestSilence, 0.1);
    std::optional<DisconnectReason> told;
    const int listener = NetClient::OnDisconnected.Add([&](NetClient&, DisconnectReason why) { told = why; });
    GameHelper::Session().Connect({"127.0.0.1", silent.local_endpoint().port(), "lobby", {}});
    EXPECT_TRUE(Until([&] { return told.has_value(); }));
    EXPECT_EQ(told, DisconnectReason::ERROR);
    NetClient::OnDisconnected.Remove(listener);
    SocketConnection::LongestSilence = longest;
}

// The relay sends nonsense to each link that a game has: to the race's, the search's and the chat's. Part of it counts
// as news of other players' cars.
TEST_F(Hostile, AGameGoesOnWithoutARelayThatSendsNonsense) {
    GameHelper& session = GameHelper::Session();
    MatchmakingHelper& search = MatchmakingHelper::CurrentSearch();
    auto& chat = Object::Create("Chat").Add<MenuChatHelper>();
    chat.KeepConnected = false;
    tcp::acceptor mad(Context, {asio::ip::make_address("127.0.0.1"), 0});
    const int port = mad.local_endpoint().port();
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    settings.MatchmakingPort = settings.ChatPort = port;
    FrameHistory history;
    const int joined = NetClient::OnPlayerJoined.Add([&](NetClient&, relay::Player& player) {
        player.RegisterItem({.OnReceiveData = [&](std::string_view bytes, std::size_t offset) {
            history.Add(MultiplayerData::Parse(bytes, offset));
            constexpr double LongestGuess = 0.5;  // seconds for which a car goes on as it was moving
            const MultiplayerData guess = history.At(history.Newest().Timestamp + 1, LongestGuess);
            // Parse refuses places more than 100 km away, and in half a second no car gets far from there. So a guess
            // is never 1000 km away.
            EXPECT_LT(Length(guess.Position), 1e6f);
        }});
    });
    for (int round = 0; round < 12; ++round) {
        NetClient& client = *(round % 3 == 0 ? session.netClient : round % 3 == 1 ? search.netClient : chat.netClient);
        if (round % 3 == 0) session.Connect({"127.0.0.1", port, "lobby", {}});
        if (round % 3 == 1) search.Connect();
        if (round % 3 == 2) chat.Join("global_chat");
        tcp::socket socket(Context);
        std::thread accepting([&] { mad.accept(socket); });
        Until([&] { return client.IsConnected(); });
        accepting.join();
        Pester(socket, Chances, 500);
        asio::error_code closed;
        socket.close(closed);
        EXPECT_TRUE(Until([&] { return !client.Tcp; }));
        for (const Message& line : chat.messages.Items()) ChatMessage::Read(line);
        search.Cancel();
        session.Leave();
    }
    NetClient::OnPlayerJoined.Remove(joined);
    // The player goes on alone.
    EXPECT_TRUE(session.GetRoom()->isOfflineRoom);
    EXPECT_TRUE(session.GetLocalPlayer()->IsMaster());
}
