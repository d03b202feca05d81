#include "debug/online/GameController.h"

#include <fmt/format.h>

#include "core/flow/MainController.h"
#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/scene/Call.h"
#include "protocol/relay/RoomWords.h"
#include "relay/room/LevelHelper.h"
#include "relay/session/GameHelper.h"
#include "relay/session/MatchmakingHelper.h"

namespace vexa {

using namespace relay;

static RegisterComponent<GameController> registered("GameController");
static RegisterCall<&GameController::JoinOrCreateRoom> join("GameController.JoinOrCreateRoom");
static RegisterCall<&GameController::ChangeName> rename("GameController.ChangeName");
static RegisterCall<&GameController::MatchmakingButton> match("GameController.MatchmakingButton");
static RegisterCall<&GameController::Leave> leave("GameController.Leave");

static constexpr const char* Lobby = "lobby";
static constexpr float SecondsBetweenLists = 0.5f;

void GameController::OnStart() {
    GameHelper::OnJoinedRoom.Add(this, [this] { OnJoinedRoom(); });
    GameHelper::OnDataReceived.Add(this, [this](Protocol, Message& message) { OnDataReceived(message); });
    GameHelper::OnPlayerDataChanged.Add(this, [](Player& player) {
        Log("playerdata changed on " + player.Username());
        Log(player.ClientData.Text());
    });
    // Tells developers that the room's data has changed. It always says False, because nothing sets "is_done" yet.
    GameHelper::OnRoomDataChanged.Add(this, [] {
        const bool isDone = GameHelper::Session().GetRoom()->RoomData["is_done"].AsBool();
        Log(std::string("is_done (default false): ") + (isDone ? "True" : "False"));
    });
    NameInput->Set(relay::User::Me().PublicUsername);
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    _host = settings.MatchmakingHost;
    _port = settings.RelayPort();
    Ask<Relays>().Serve(_host, _port);  // starts a relay if _host is this machine and has none yet
    Connect(Lobby);
}

void GameController::Connect(const std::string& room) {
    GameHelper& session = GameHelper::Session();
    if (session.netClient->IsConnectedOrConnecting()) return;
    session.Connect({_host, _port, room, Json::Object({{RoomWords::IsRanked, false}})});
}

void GameController::JoinOrCreateRoom() {
    const std::string room = RoomNameInput->Value;
    if (room.empty()) return LogError("room name cannot be empty");
    GameHelper::Session().Disconnect(DisconnectReason::GRACEFUL);
    After(1, [this, room] { Connect(room); });  // a second later, the old link has ended
}

void GameController::ChangeName() {
    relay::User::Me().PublicUsername = NameInput->Value;
    GameHelper::Session().UpdateClientData("User", ToJson(relay::User::Me()));
}

void GameController::MatchmakingButton() { MatchmakingHelper::CurrentSearch().Connect(); }

void GameController::Leave() {
    MatchmakingHelper::CurrentSearch().Cancel();
    GameHelper::Session().Disconnect(DisconnectReason::GRACEFUL);
    if (MainController* main = MainController::Instance()) main->SwitchToMenuScene();
}

void GameController::OnJoinedRoom() {
    // The player may have written a new name without pressing "Rename".
    if (NameInput->Value != relay::User::Me().PublicUsername) ChangeName();
    GameHelper& session = GameHelper::Session();
    // In a room that matchmaking has found, the race begins by itself. In any other room, the members must ask for it.
    if (!MatchmakingHelper::CurrentSearch().IsMatchmaking()) session.UpdateClientData(MemberWords::WantsToRace, true);
    // In each room but the lobby, the scene for races opens at once. If the game has no such scene, the members stay
    // here and only see each other's names.
    const std::string& raceScene = LevelHelper::SelectedLevel;
    if (session.GetRoom()->Name != Lobby && TemplateExists("scenes/" + raceScene))
        LevelHelper::Load(raceScene, GameType::MULTIPLAYER);
}

void GameController::OnFrame() {
    GameHelper& session = GameHelper::Session();
    if (session.netClient->IsConnected()) {
        _untilRoomList -= Time::Delta();
        if (_untilRoomList <= 0) {
            session.netClient->RequestRoomData();  // the answer lists all open rooms: see OnDataReceived
            _untilRoomList = SecondsBetweenLists;
        }
    }
    const auto room = session.GetRoom();
    std::string names;
    for (const auto& member : room->Clients) names += (names.empty() ? "" : ", ") + Text::Escape(member->Username());
    PlayerList->Value = "Players in room '" + Text::Escape(room->Name) + "'\n" + names;
}

void GameController::OnDataReceived(Message& message) {
    if (message.IsCommand() && message.Json().Has("RoomList")) ShowRooms(message.Json());
}

void GameController::ShowRooms(const Json& list) {
    const auto players = list["Players"].AsInt(), bots = list["Bots"].AsInt();
    std::string text = fmt::format("Rooms: {} Players: {} Bots: {} Total clients: {}\n\n", list["Rooms"].AsInt(),
                                   players, bots, players + bots);
    for (const Json& room : list["RoomList"].Items()) {
        const std::string& friendly = room["FriendlyName"].AsString();
        text += fmt::format("Room: <color=#3ddc84>{}</color> Players: {}/{} InProgress: {}\n",
                            Text::Escape(friendly.empty() ? room["Name"].AsString() : friendly),
                            room["PlayerCount"].AsInt(), room["MaxPlayers"].AsInt(),
                            room["InProgress"].AsBool() ? "True" : "False");
    }
    RoomList->Value = std::move(text);
}

}  // namespace vexa
