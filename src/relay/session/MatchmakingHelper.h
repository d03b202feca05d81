#pragma once

#include <optional>

#include "relay/session/NetHelper.h"

namespace vexa::relay {

// A relay, as the second backend lists it and matchmaking names it.
struct ServerEntry {
    int Id = 0;
    std::string Host;  // empty: the one at which the list was found
    int GamePort = 0;
    int MatchmakingPort = 0;
    bool IsMatchmakingServer = false;

    bool operator==(const ServerEntry& other) const { return Host == other.Host && GamePort == other.GamePort; }

    static void Describe(auto& type) {
        type.Field("Id", &ServerEntry::Id);
        type.Field("Host", &ServerEntry::Host);
        type.Field("GamePort", &ServerEntry::GamePort);
        type.Field("MatchmakingPort", &ServerEntry::MatchmakingPort);
        type.Field("IsMatchmakingServer", &ServerEntry::IsMatchmakingServer);
    }
};

struct MatchmakingGame {
    std::string Room;
    bool MatchFound = false;
    ServerEntry Server;

    static void Describe(auto& type) {
        type.Field("Room", &MatchmakingGame::Room);
        type.Field("MatchFound", &MatchmakingGame::MatchFound);
        type.Field("Server", &MatchmakingGame::Server);
    }
};

struct MatchmakingResult {
    MatchmakingGame Game;
    std::vector<int> Clients;  // user ids
    float Time = 0;            // seconds that the search took

    static void Describe(auto& type) {
        type.Field("Game", &MatchmakingResult::Game);
        type.Field("Clients", &MatchmakingResult::Clients);
        type.Field("Time", &MatchmakingResult::Time);
    }
};

// Looks for people to race with, and waits in the room that it is given until all of them are there.
class MatchmakingHelper : public NetHelper<MatchmakingHelper> {
public:
    static inline Signal<> OnJoinedMatchmaking;
    static inline Signal<const MatchmakingResult&> OnMatchFound, OnAllPlayersJoined;

    // Made on first use.
    static MatchmakingHelper& Search();

    std::optional<MatchmakingResult> latestResult;
    std::string MatchmakingRoom;

    void Connect();
    // Nothing that is still on its way finds the player afterwards.
    void Cancel();
    void JoinMatchmaking();
    bool IsMatchFound() const { return latestResult && latestResult->Game.MatchFound; }
    bool IsMatchmaking() const;
    bool AllPlayersConnectedAndReady();
    bool AllPlayersJoined();
    // Who hasn't come by then isn't waited for.
    bool HasTimelimitReached() const;

    void OnFrame() override;

protected:
    void ThisConnected(Protocol) override { JoinMatchmaking(); }
    void ThisDataReceived(Protocol protocol, Message& message) override;
    void ThisDisconnected(DisconnectReason reason) override;

private:
    // False, and told once.
    bool IsMissing(const std::string& what);
    void Open();

    double _connectTime = 0;
    std::string _missing;
    bool _isSearching = false;
    int _attempts = 0;
    float _untilNextAttempt = 0;
};

}  // namespace vexa::relay
