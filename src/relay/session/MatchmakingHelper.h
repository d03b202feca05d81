#pragma once

#include <optional>

#include "relay/session/NetHelper.h"
#include "relay/session/ServerHelper.h"

namespace vexa::relay {

struct MatchmakingGame {
    std::string Room;
    bool MatchFound = false;
    GameServerEntry Server;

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

// Looks for people to race with. The relay's matchmaking finds them, and names a room for them. GameHelper takes the
// player into that room. Once all players are in the room and know their starting places, the race begins.
class MatchmakingHelper : public NetHelper<MatchmakingHelper> {
public:
    static inline Signal<> OnJoinedMatchmaking;
    static inline Signal<const MatchmakingResult&> OnMatchFound, OnAllPlayersJoined;

    // The only MatchmakingHelper, which is made on first use. This doesn't begin a search yet: Connect does.
    static MatchmakingHelper& CurrentSearch();

    std::optional<MatchmakingResult> latestResult;
    std::string MatchmakingRoom;  // the name of the room that was found; empty until then

    // Begins the search.
    void Connect();
    // Ends the search. Answers that are still on their way don't count.
    void Cancel();
    void JoinMatchmaking();  // sends the request, as soon as there is a link
    bool IsMatchFound() const { return latestResult && latestResult->Game.MatchFound; }
    // True once the search has found a room and the player is in this room. It is false while the search still looks
    // for a room.
    bool IsMatchmaking() const;
    // True when the race may begin.
    bool AllPlayersConnectedAndReady() const;
    // True when all players whom the search found have come into the room, or when HasTimelimitReached.
    bool AllPlayersJoined();
    // True when this player has been in the room for so long that the race begins without the players who are missing.
    bool HasTimelimitReached() const;

    void OnFrame() override;

protected:
    void ThisConnected(Protocol) override { JoinMatchmaking(); }
    void ThisDataReceived(Protocol protocol, Message& message) override;
    void ThisDisconnected(DisconnectReason reason) override;

private:
    void Open();  // makes the link, anew for each attempt
    // Takes the player's next step on the way to the race, and tells the room of it.
    void PrepareForRace();
    // Logs why the race can't begin yet, once for each reason.
    void LogNotYet(const std::string& why);

    bool _isSearching = false;
    double _connectTime = 0;      // when the search began, in unix seconds
    int _attempts = 0;            // how often the link was lost during this search
    float _untilNextAttempt = 0;  // seconds; 0 while none is planned
    std::string _lastReason;      // why the race couldn't begin yet, as LogNotYet has logged it last
};

}  // namespace vexa::relay
