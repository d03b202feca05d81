#include "relay/session/MatchmakingHelper.h"

#include <algorithm>

#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TheOne.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/RoomWords.h"
#include "relay/session/GameHelper.h"
#include "relay/session/Shared.h"

namespace vexa::relay {

static constexpr double LongestWaitForPlayers = 15;  // seconds
static constexpr float LongestPause = 8;             // seconds between two attempts

MatchmakingHelper& MatchmakingHelper::CurrentSearch() { return TheOne<MatchmakingHelper>("Matchmaking Helper"); }

void MatchmakingHelper::Connect() {
    // Makes the ServerHelper if there is none yet: it writes the relay's address into the settings that Open reads.
    ServerHelper::Instance();
    _connectTime = Time::UnixNow();
    _isSearching = true;
    _attempts = 0;
    _untilNextAttempt = 0;
    latestResult.reset();
    MatchmakingRoom.clear();
    Open();
}

void MatchmakingHelper::Open() {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    // If the address is this machine's and no relay runs here yet, this starts one. A relay has three ports in a row:
    // RelayPort is the first, and MatchmakingPort the second.
    Ask<Relays>().Serve(settings.MatchmakingHost, settings.RelayPort());
    NetHelper::Connect({.host = settings.MatchmakingHost, .tcpPort = settings.MatchmakingPort});
}

void MatchmakingHelper::Cancel() {
    _isSearching = false;
    latestResult.reset();
    MatchmakingRoom.clear();
    Disconnect(DisconnectReason::GRACEFUL);
}

// Called when the link that Open makes is there.
void MatchmakingHelper::JoinMatchmaking() {
    netClient->Me->ClientData.Set(MemberWords::Pings, ServerHelper::Instance().Pings());
    // A command with a "Room" asks the relay to search. The name of the room doesn't matter: once people are found, the
    // relay names another room for their race.
    const Json request = Json::Object({{"Room", std::to_string(User::Me().Id) + "-" + NewGuid()},
                                       {"ClientData", JsonDelta::Diff(Json::Object(), netClient->Me->ClientData)},
                                       {"UniqueId", User::Me().UniqueId()}});
    Send({request, Message::CommandPacket});
    Log("Join matchmaking...\n" + request.Text());
    OnJoinedMatchmaking();
}

void MatchmakingHelper::ThisDataReceived(Protocol, Message& message) {
    if (message.IsPing()) return;
    if (message.Json().IsNull()) return Log("Matchmaking result json is NULL. Data: " + message.Data.substr(0, 200));
    latestResult = FromJson<MatchmakingResult>(message.Json());
    if (!IsMatchFound()) return;
    latestResult->Time = static_cast<float>(Time::UnixNow() - _connectTime);
    GameServerEntry& server = latestResult->Game.Server;
    if (server.Host.empty()) server.Host = EnvironmentSettings::Active().MatchmakingHost;
    MatchmakingRoom = latestResult->Game.Room;
    OnMatchFound(*latestResult);
    Disconnect(DisconnectReason::GRACEFUL);
}

// Tries again after pauses that grow, until the player's screen ends the search.
void MatchmakingHelper::ThisDisconnected(DisconnectReason reason) {
    if (reason == DisconnectReason::GRACEFUL || IsMatchFound() || !_isSearching) return;
    LogWarning("The search for a race lost its relay and tries again");
    const int doublings = std::min(_attempts, 8);
    _untilNextAttempt = std::min(LongestPause, 0.25f * static_cast<float>(1 << doublings));
    ++_attempts;
}

void MatchmakingHelper::OnFrame() {
    NetHelper::OnFrame();
    if (_untilNextAttempt > 0) {
        _untilNextAttempt -= Time::Delta();
        if (_untilNextAttempt <= 0 && _isSearching) Open();
    }
    if (!IsMatchFound()) return;
    if (!AllPlayersConnectedAndReady()) return PrepareForRace();
    Log("All players joined. Send start game event..");
    const MatchmakingResult result = *latestResult;
    latestResult.reset();
    _isSearching = false;
    OnAllPlayersJoined(result);
}

// Not whether the search is running, but whether the player is in the room that it has found.
bool MatchmakingHelper::IsMatchmaking() const {
    return !MatchmakingRoom.empty() && MatchmakingRoom == GameHelper::Session().GetRoom()->Name;
}

bool MatchmakingHelper::AllPlayersConnectedAndReady() const {
    GameHelper& session = GameHelper::Session();
    if (!IsMatchFound() || !session.IsRoomReady()) return false;
    const auto room = session.GetRoom();
    const bool isInFoundRoom = room->Name == latestResult->Game.Room && room->HasJoinedRoom;
    return isInFoundRoom && room->RoomData[RoomWords::AllPlayersReady].AsBool();
}

void MatchmakingHelper::PrepareForRace() {
    GameHelper& session = GameHelper::Session();
    if (!session.IsRoomReady()) return LogNotYet("room is not ready");
    const auto room = session.GetRoom();
    const std::string& wanted = latestResult->Game.Room;
    if (room->Name != wanted) return LogNotYet("room name mismatch. " + room->Name + " != " + wanted);
    // Once the relay has given out the starting places, nobody else comes.
    const bool areAllHere = room->HasJoinedRoom && (AllPlayersJoined() || session.IsSpawnOrderSet());
    if (!areAllHere) return LogNotYet("all players not joined");

    const auto tellOnce = [&](const char* flag) {
        if (!session.GetLocalPlayer()->ClientData.Has(flag)) session.UpdateClientData(flag, true);
    };
    tellOnce(MemberWords::WaitsForPlaces);
    // The relay now fills the room with bots. Until it has, this player can only wait.
    const bool isRoomFull = static_cast<int>(room->Clients.size()) >= Shared::Data().Settings.Matchmaking.PlayerCount;
    if (!isRoomFull)
        return LogNotYet("room not full of players yet! Clients count so far: " + std::to_string(room->Clients.size()) +
                         " latestResult " + std::to_string(latestResult->Clients.size()));
    if (!session.IsSpawnOrderSet()) return LogNotYet("spawn order is not set!");
    tellOnce(MemberWords::KnowsPlaces);  // once all have told this, the relay sets AllPlayersReady
}

void MatchmakingHelper::LogNotYet(const std::string& why) {
    if (_lastReason != why) Log("MatchmakingHelper AllPlayersConnectedAndReady, " + why);
    _lastReason = why;
}

bool MatchmakingHelper::AllPlayersJoined() {
    if (!IsMatchFound()) return false;
    if (HasTimelimitReached()) return true;
    const auto room = GameHelper::Session().GetRoom();
    return std::ranges::all_of(latestResult->Clients,
                               [&](int id) { return room->GetUser(id, Room::AlsoDisconnected) != nullptr; });
}

bool MatchmakingHelper::HasTimelimitReached() const {
    return GameHelper::Session().GetRoom()->TimeInRoom() >= LongestWaitForPlayers;
}

}  // namespace vexa::relay
