#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "relay/room/NetClient.h"

namespace vexa::relay {

// A relay, as the second backend lists it and matchmaking names it.
struct GameServerEntry {
    int Id = 0;
    std::string Host;  // empty: the host that sent the list
    int GamePort = 0;
    int MatchmakingPort = 0;
    bool IsMatchmakingServer = false;

    bool operator==(const GameServerEntry& other) const { return Host == other.Host && GamePort == other.GamePort; }

    static void Describe(auto& type) {
        type.Field("Id", &GameServerEntry::Id);
        type.Field("Host", &GameServerEntry::Host);
        type.Field("GamePort", &GameServerEntry::GamePort);
        type.Field("MatchmakingPort", &GameServerEntry::MatchmakingPort);
        type.Field("IsMatchmakingServer", &GameServerEntry::IsMatchmakingServer);
    }
};

// Measures how long a packet takes to a relay. For that it connects to the relay, and leaves after the first answer.
class GameServer {
public:
    const GameServerEntry Entry;

    explicit GameServer(GameServerEntry entry) : Entry(std::move(entry)) {}
    ~GameServer() { Stop(); }
    GameServer(const GameServer&) = delete;

    void StartPing();
    void Stop();
    // Seconds that a packet takes to the relay; empty until the relay has answered.
    std::optional<double> Latency() const { return _latency; }

private:
    std::unique_ptr<NetClient> _client;
    std::optional<double> _latency;
    int _listener = 0;  // the number under which StartPing listens to NetClient::OnDataReceived
};

// Keeps the list of relays that the second backend sends. One relay of the list does the matchmaking for all players.
class ServerHelper : public Component {
public:
    // Seconds between two requests for the list. UpdateIntervalOffline holds until a relay has answered a ping, and
    // UpdateInterval from then on.
    float UpdateInterval = 60, UpdateIntervalOffline = 10;
    std::vector<std::unique_ptr<GameServer>> Servers;

    // Made on first use.
    static ServerHelper& Instance();

    // Asks the second backend for the list of relays. When the list comes, it is given to `Take`.
    void Request();
    // Replaces the known relays by those in the list, and pings them.
    void Take(const std::string& list);
    // The nearest relay; null while none has answered.
    const GameServer* BestServer() const;
    // What matchmaking is told: the relays that have answered, each with its ping in milliseconds, the nearest first.
    Json Pings() const;

    void OnCreated() override;
    void OnFrame() override;

private:
    float _sinceRequest = 0;
    bool _isRequesting = false;
    bool _hasReachedRelay = false;  // at least one relay has answered a ping since the game started
};

}  // namespace vexa::relay
