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
    GoThere();
}

void CustomRaceHelper::GoThere() {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    Ask<Relays>().Serve(settings.MatchmakingHost, settings.RelayPort());
    // Friends tell each other the name aloud, and nobody spells out capitals.
    ConnectTo(settings.MatchmakingHost, settings.RelayPort(), std::string(Kind) + engine::LowerCase(RoomName()));
}

void CustomRaceHelper::ConnectTo(const std::string& host, int tcpPort, const std::string& roomName) {
    IsCustomRace = true;
    _wasTakenToRace = false;
    _needsTrack = true;
    GameHelper& session = GameHelper::Session();
    if (session.netClient->IsConnected()) return;
    const int places = EnvironmentSettings::Active().CarsPerRace;
    session.Connect(
        {host, tcpPort, roomName, Json::Object({{RoomWords::IsRanked, false}, {RoomWords::MaxPlayers, places}})});
}

void CustomRaceHelper::Leave() {
    GameHelper::Session().Leave();
    OnDisconnected(DisconnectReason::GRACEFUL);  // without a link, no other call tells that the meeting is over
}

void CustomRaceHelper::EndMeeting() {
    IsCustomRace = false;
    FriendsChat().Leave();
}

void CustomRaceHelper::OnJoinedRoom() {
    if (!IsCustomRace) return;
    _hasBeenThere = true;
    FriendsChat().Join(GameHelper::Session().netClient->Room->Name + "chat");
}

static std::string Explain(DisconnectReason reason) {
    switch (reason) {
        case DisconnectReason::GRACEFUL:
            return "";
        case DisconnectReason::KICKED: {
            const std::string& why = GameHelper::Session().KickReason;
            return why == Refusals::Full     ? "Menu/Friends/Full"
                   : why == Refusals::Closed ? "Menu/Friends/Closed"
                                             : "Menu/Friends/Removed";
        }
        default:
            return "Menu/Friends/Unreachable";
    }
}

void CustomRaceHelper::OnDisconnected(DisconnectReason reason) {
    if (!IsCustomRace) return;
    const bool isLinkLost = reason != DisconnectReason::GRACEFUL && reason != DisconnectReason::KICKED;
    if (isLinkLost && _hasBeenThere) return FriendsChat().Pause();  // OnFrame returns to the room
    EndMeeting();
    OnEnded(Explain(reason));
}

void CustomRaceHelper::SetReady(bool ready) {
    GameHelper& session = GameHelper::Session();
    const auto room = session.GetRoom();
    for (const auto& member : room->Clients) {
        if (!member->IsControllerByPlayer()) continue;  // only the player, and the bots that this device drives
        // Forgets what the member has told of the last race.
        for (const char* key : {MemberWords::TotalTime, MemberWords::LapTimes, MemberWords::IsReady,
                                MemberWords::CanStartFrom, MemberWords::HasGone})
            member->ClientData.Remove(key);
        member->ClientData.Set(MemberWords::WantsToRace, ready);
    }
    session.UpdateBotData();
    if (session.netClient->IsConnected()) session.netClient->UpdateClientData();
}

void CustomRaceHelper::Reset() {
    GameHelper& session = GameHelper::Session();
    const auto room = session.GetRoom();
    const bool isMaster = session.GetLocalPlayer()->IsMaster();
    Log(std::string("Custom race reset!! IsMaster: ") + (isMaster ? "True" : "False"));
    for (const auto& member : room->Clients) member->Cleanup();
    room->DisconnectedClients.clear();
    // The race has changed the player's trophies.
    relay::User& me = relay::User::Me();
    me.Refresh();
    session.UpdateClientData("User", ToJson(me));
}

bool CustomRaceHelper::IsLost() const {
    const relay::NetClient& link = *GameHelper::Session().netClient;
    return _hasBeenThere && !(link.IsConnected() && link.Room->HasJoinedRoom);
}

// The relay says when everybody is ready: members hear of each other at different moments.
bool CustomRaceHelper::IsRacing() {
    const relay::Room& room = *GameHelper::Session().netClient->Room;
    return room.RoomData[RoomWords::AllPlayersReady].AsBool() && !room.IsFinished();
}

static constexpr float BetweenReturns = 3;  // seconds between two attempts to return to the room

void CustomRaceHelper::GoBackWhenUnlinked() {
    _untilReturn -= Time::UnscaledDelta();
    if (GameHelper::Session().netClient->IsConnectedOrConnecting() || _untilReturn > 0) return;
    _untilReturn = BetweenReturns;
    GoThere();
}

void CustomRaceHelper::ChooseTrack(const relay::Room& room) {
    if (IsRacing()) return;
    GameHelper& session = GameHelper::Session();
    const bool needsTrack = std::exchange(_needsTrack, false) || !room.RoomData.Has(RoomWords::TrackId);
    if (needsTrack && session.GetLocalPlayer()->IsMaster())
        session.UpdateRoomData(RoomWords::TrackId, GameHelper::GetRandomTrackId());
}

// A friend who wasn't ready in time or came late has no place in the race, and stays in the menu.
void CustomRaceHelper::GoToRace(relay::Room& room) {
    const bool isInRace = IsRacing() && room.HasPlace(*GameHelper::Session().GetLocalPlayer());
    const bool wasTakenToRace = std::exchange(_wasTakenToRace, isInRace);
    if (!isInRace || wasTakenToRace) return;
    // The race after this one gets another track, and each player says anew when he is ready for it.
    _needsTrack = true;
    SetReady(false);
    if (auto* races = World::Instance().FindFirst<MultiplayerController>(InactiveToo)) races->StartQuickRace(room);
}

void CustomRaceHelper::OnFrame() {
    if (!IsCustomRace || World::Instance().SceneName() != Gval::MenuSceneName) return;
    GoBackWhenUnlinked();
    const auto room = GameHelper::Session().GetRoom();
    if (room->isOfflineRoom || !room->HasJoinedRoom) return;
    ChooseTrack(*room);
    GoToRace(*room);
}

}  // namespace vexa
