#include "multiplayer/CustomRaceHelper.h"

#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "engine/base/Preferences.h"
#include "engine/ui/text/Unicode.h"
#include "multiplayer/MultiplayerController.h"
#include "multiplayer/OnlineRace.h"
#include "protocol/relay/RoomWords.h"
#include "relay/session/Chat.h"

// Friends meet in a room on a relay while they are in the menu. One of the members is the room's master, and his device
// chooses the tracks. Each member tells the room when he is ready to race. Then the relay begins the race, and each
// device opens the race scene for its player. After the race, the friends are in the menu again, and still in the room.
namespace vexa {

using relay::CustomRaceChatHelper, relay::DisconnectReason, relay::GameHelper;

// The start of the names of friends' rooms on the relay; other rooms begin with something else.
static constexpr std::string_view Kind = "friends/";
static constexpr const char* LastRoom = "FriendsRoom";  // the preference that keeps the room's name

CustomRaceHelper& CustomRaceHelper::Meeting() { return TheOne<CustomRaceHelper>("Custom Race Helper"); }

static CustomRaceChatHelper& FriendsChat() { return TheOne<CustomRaceChatHelper>("Custom Race Chat"); }

void CustomRaceHelper::OnAwake() {
    GameHelper::OnJoinedRoom.Add(this, [this] { OnJoinedRoom(); });
    GameHelper::OnDisconnected.Add(this, [this](DisconnectReason reason) { OnDisconnected(reason); });
}

std::string CustomRaceHelper::RoomName() { return Preferences::GetString(LastRoom); }

void CustomRaceHelper::Enter(const std::string& name) {
    Preferences::Set(LastRoom, name);
    _hasBeenThere = false;
    Connect();
}

void CustomRaceHelper::Connect() {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    const std::string& host = settings.MatchmakingHost;
    Ask<Relays>().Serve(host, settings.RelayPort());  // starts the relay if it has to run on this machine
    IsCustomRace = true;
    _wasInRace = false;
    GameHelper& session = GameHelper::Session();
    if (session.netClient->IsConnected()) return;
    // Friends tell each other the name aloud, and nobody spells out capitals.
    const std::string room = std::string(Kind) + engine::LowerCase(RoomName());
    session.Connect({host, settings.RelayPort(), room,
                     Json::Object({{RoomWords::IsRanked, false}, {RoomWords::MaxPlayers, settings.CarsPerRace}})});
}

void CustomRaceHelper::OnJoinedRoom() {
    if (!IsCustomRace) return;
    _hasBeenThere = true;
    FriendsChat().Join(GameHelper::Session().netClient->Room->Name + "chat");
}

void CustomRaceHelper::OnFrame() {
    if (!IsCustomRace) return;
    const bool isInMenu = World::Instance().SceneName() == Gval::MenuSceneName;
    if (isInMenu) ReturnWhenUnlinked();
    const auto room = GameHelper::Session().GetRoom();
    if (room->isOfflineRoom || !room->HasJoinedRoom) return;
    ChooseTrack(*room);  // also while the player still looks at the results: the others may begin without him
    if (isInMenu) GoToRace(*room);
}

void CustomRaceHelper::ReturnWhenUnlinked() {
    constexpr float BetweenAttempts = 3;  // seconds
    _untilReturn -= Time::UnscaledDelta();
    if (_untilReturn > 0 || GameHelper::Session().netClient->IsConnectedOrConnecting()) return;
    _untilReturn = BetweenAttempts;
    Connect();
}

// Only the relay decides when everybody is ready. If each member decided by himself, they would begin at different
// moments, for they don't hear of each other at the same time.
bool CustomRaceHelper::IsRacing() {
    const relay::Room& room = *GameHelper::Session().netClient->Room;
    return room.RoomData[RoomWords::AllPlayersReady].AsBool() && !room.IsFinished();
}

void CustomRaceHelper::ChooseTrack(const relay::Room& room) {
    const std::string track = room.RoomData[RoomWords::TrackId].AsString();
    if (IsRacing()) _lastTrack = track;
    const bool needsTrack = !IsRacing() && (track.empty() || track == _lastTrack);
    GameHelper& session = GameHelper::Session();
    if (!needsTrack || !session.GetLocalPlayer()->IsMaster()) return;
    std::string next = track;
    while (next == track) next = GameHelper::GetRandomTrackId();
    session.UpdateRoomData(RoomWords::TrackId, next);
}

// A friend who wasn't ready in time or came late has no place in the race, and stays in the menu.
void CustomRaceHelper::GoToRace(relay::Room& room) {
    const bool isInRace = IsRacing() && room.HasPlace(*GameHelper::Session().GetLocalPlayer());
    const bool beginsNow = isInRace && !_wasInRace;
    _wasInRace = isInRace;
    if (!beginsNow) return;
    SetReady(false);  // for the race after the one that begins now
    if (auto* races = World::Instance().FindFirst<MultiplayerController>(InactiveToo)) races->StartQuickRace(room);
}

void CustomRaceHelper::SetReady(bool ready) {
    GameHelper& session = GameHelper::Session();
    const auto room = session.GetRoom();
    for (const auto& member : room->Clients) {
        const bool isOfThisDevice = member->IsControllerByPlayer();  // the player, or a bot that his device drives
        if (!isOfThisDevice) continue;
        // Removes what the member has told the room about the last race. If his times stayed there, they would count in
        // the next race.
        for (const char* key : {MemberWords::TotalTime, MemberWords::LapTimes, MemberWords::IsReady,
                                MemberWords::CanStartFrom, MemberWords::HasGone})
            member->ClientData.Remove(key);
        member->ClientData.Set(MemberWords::WantsToRace, ready);
    }
    session.UpdateBotData();
    if (session.netClient->IsConnected()) session.netClient->UpdateClientData();
}

// Called when the player is back in the menu after a race. SetReady removes the times of that race later.
void CustomRaceHelper::Reset() {
    GameHelper& session = GameHelper::Session();
    const auto room = session.GetRoom();
    const bool isMaster = session.GetLocalPlayer()->IsMaster();
    Log(std::string("Custom race reset!! IsMaster: ") + (isMaster ? "True" : "False"));
    for (const auto& member : room->Clients) member->Cleanup();  // removes the car
    room->DisconnectedClients.clear();
    // The race may have changed the player's trophies.
    relay::User& me = relay::User::Me();
    me.Refresh();
    const Json user = ToJson(me);
    const bool hasChanged = session.GetLocalPlayer()->ClientData["User"] != user;
    if (hasChanged) session.UpdateClientData("User", user);
}

bool CustomRaceHelper::IsLost() const {
    const relay::NetClient& link = *GameHelper::Session().netClient;
    const bool isThere = link.IsConnected() && link.Room->HasJoinedRoom;
    return _hasBeenThere && !isThere;
}

void CustomRaceHelper::Leave() {
    GameHelper::Session().Leave();
    OnDisconnected(DisconnectReason::GRACEFUL);  // when the link is lost already, GameHelper doesn't call this
}

// The key of the text that tells the player why he is out of the room; empty when he left it himself.
static std::string Explain(DisconnectReason reason) {
    if (reason == DisconnectReason::GRACEFUL) return "";
    if (reason != DisconnectReason::KICKED) return "Menu/Friends/Unreachable";
    const std::string& why = GameHelper::Session().KickReason;
    if (why == Refusals::Full) return "Menu/Friends/Full";
    if (why == Refusals::Closed) return "Menu/Friends/Closed";
    return "Menu/Friends/Removed";
}

void CustomRaceHelper::OnDisconnected(DisconnectReason reason) {
    if (!IsCustomRace) return;
    const bool isLinkLost = reason != DisconnectReason::GRACEFUL && reason != DisconnectReason::KICKED;
    if (isLinkLost && _hasBeenThere) return FriendsChat().Pause();  // OnFrame returns to the room
    IsCustomRace = false;
    FriendsChat().Leave();
    OnEnded(Explain(reason));
}

}  // namespace vexa
