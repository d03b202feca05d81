#include "relay/session/GameHelper.h"

#include <set>

#include "core/values/TheOne.h"
#include "engine/base/LogForeign.h"
#include "gamedata/MasterCatalog.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/RoomWords.h"
#include "relay/room/LevelHelper.h"
#include "relay/session/MatchmakingHelper.h"
#include "relay/session/ResultsController.h"

namespace vexa::relay {

// The player is always in a room. Online it is a room on a relay, and `netClient` holds this device's copy of it.
// Offline it is `_offlineRoom`, which only this device knows.

GameHelper& GameHelper::Session() { return TheOne<GameHelper>("Game Helper"); }

void GameHelper::OnAwake() {
    NetHelper::OnAwake();
    Reset();
    LevelHelper::OnPlaysOffline.Add(this, [this] { Reset(); });
    _itemListener = PlayerItem::OnSend.Add([this](Message& message) { Send(message); });
    _matchListener = MatchmakingHelper::OnMatchFound.Add([this](const MatchmakingResult& result) {
        Disconnect(DisconnectReason::GRACEFUL);
        Connect({result.Game.Server.Host, result.Game.Server.GamePort, result.Game.Room,
                 Json::Object({{RoomWords::IsRanked, true}, {RoomWords::TrackId, GetRandomTrackId()}})});
    });
}

void GameHelper::OnDestroyed() {
    LevelHelper::OnPlaysOffline.RemoveOwner(this);
    PlayerItem::OnSend.Remove(_itemListener);
    MatchmakingHelper::OnMatchFound.Remove(_matchListener);
    NetHelper::OnDestroyed();
}

std::string GameHelper::GetRandomTrackId() {
    // All kinds of leagues are equally likely, however many leagues are of one kind.
    std::set<League> kinds;
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) kinds.insert(league.league);
    const std::vector<League> choices(kinds.begin(), kinds.end());
    const League kind = RelayServerClientNetUtils::Random().Pick(choices);
    return MasterCatalog::GetRandomTrackFromLeague(kind).Id;
}

void GameHelper::Leave() {
    Disconnect(DisconnectReason::GRACEFUL);
    Reset();
}

void GameHelper::Reset() {
    _offlinePlayer = std::make_shared<Player>(/*id=*/1);
    _offlineRoom = std::make_shared<Room>("offlineRoom");
}

std::shared_ptr<Room> GameHelper::GetRoom() {
    if (IsOnline()) return netClient->Room;
    PrepareOffline();
    return _offlineRoom;
}

std::shared_ptr<Player> GameHelper::GetLocalPlayer() {
    if (IsOnline()) return netClient->Me;
    PrepareOffline();
    return _offlinePlayer;
}

static void InitOnce(Player& player) {
    const bool isReady = player.IsMe;  // Init sets it
    if (!isReady) player.Init();
}

void GameHelper::PrepareOffline() {
    InitOnce(*_offlinePlayer);
    if (_offlineRoom->Clients.empty()) InitOfflineRoom(0, 0);
}

void GameHelper::InitOfflineRoom(int botCount, int ghostCount) {
    Room& room = *_offlineRoom;
    InitOnce(*_offlinePlayer);
    _offlinePlayer->Room = _offlineRoom;
    room.Clients.clear();
    room.RoomData = Json::Object();
    room.isOfflineRoom = room.HasJoinedRoom = true;
    room.MasterClientID = _offlinePlayer->ID;
    // A race of the type GHOST is for ghosts alone. Nothing starts one yet.
    if (LevelHelper::CurrentGameType != GameType::GHOST) room.Clients.push_back(_offlinePlayer);
    const auto model = _offlinePlayer->user();
    if (botCount > 0 && model) room.AddBots(botCount, *model);
    room.AddGhosts(ghostCount);

    // On the grid, the bots stand in front of the player, and ghosts behind him. In `Clients`, the player comes first.
    std::vector<std::uint32_t> order;
    for (auto member = room.Clients.rbegin(); member != room.Clients.rend(); ++member)
        if (!(*member)->IsGhost) order.push_back((*member)->ID);
    for (const auto& member : room.Clients)
        if (member->IsGhost) order.push_back(member->ID);
    if (!order.empty()) SetSpawnOrder(std::move(order), /*random=*/false);
}

void GameHelper::SetSpawnOrder(std::vector<std::uint32_t> ids, bool random) {
    if (random) RelayServerClientNetUtils::Random().Shuffle(ids);
    Json order = Json::Array();
    for (const std::uint32_t id : ids) order.Add(static_cast<std::int64_t>(id));
    UpdateRoomData(RoomWords::SpawnOrder, std::move(order));
}

void GameHelper::CheckOfflineGame() {
    const GameType type = LevelHelper::CurrentGameType;
    if (type == GameType::GHOST || type == GameType::MULTIPLAYER || !LevelHelper::IsLevel()) return;
    const auto room = GetRoom();
    if (room->IsFinished()) return;
    // When the player has finished, the race is over: bots that still drive get made-up times, and so finish, too.
    if (!room->HasAllPlayersFinished() && room->HasPlayerFinished(*GetLocalPlayer())) room->FakeBotResults();
    if (!room->HasAllPlayersFinished()) return;  // the player still drives
    room->SetResultsOffline();
    FinishGame();
}

// Calls FinishGame when the room's results have come, but not again when its data changes after that.
void GameHelper::ThisRoomDataChanged() {
    const auto room = GetRoom();
    const bool wasFinished = room->GameFinishCalled, isFinished = room->IsFinished();
    room->GameFinishCalled = isFinished;
    if (isFinished && !wasFinished) FinishGame();
}

void GameHelper::FinishGame() {
    ResultsController::SetResults(*GetRoom());
    OnGameFinished();
}

// GetPing is null until the relay has answered the first ping.
bool GameHelper::IsRoomReady() const { return netClient->GetPing() != nullptr; }

void GameHelper::UpdateClientData(std::string_view key, Json value) {
    if (netClient->IsConnected())
        netClient->UpdateClientData(key, std::move(value));
    else
        GetLocalPlayer()->ClientData.Set(key, std::move(value));
}

void GameHelper::UpdateRoomData(std::string_view key, Json value) {
    if (!GetLocalPlayer()->IsMaster()) return LogError("Cannot update room data because not master!");
    if (netClient->IsConnected())
        netClient->UpdateRoomData(key, std::move(value));
    else
        GetRoom()->RoomData.Set(key, std::move(value));
}

void GameHelper::UpdateBotData() {
    if (!GetLocalPlayer()->IsMaster()) return;
    for (const auto& member : std::vector(GetRoom()->Clients)) {  // a copy: the listeners below may change the room
        if (!member->IsBot) continue;
        const bool hasChanged = !member->UpdateDeltaClientData().IsNull();
        if (!hasChanged) continue;
        Send(member->ClientDataMessage());  // only what has changed
        OnPlayerDataChanged(*member);
    }
}

void GameHelper::KickPlayer(std::uint32_t id) {
    if (!GetLocalPlayer()->IsMaster()) return LogError("Cannot kick because not master");
    Send({Json::Object({{"Kick", static_cast<std::int64_t>(id)}}), Message::CommandPacket});
}

void GameHelper::ThisBeginConnect(Protocol) {
    // After a lost link, GoOnAlone has made `Me` the player of the offline room. Now `Me` goes into a new room on the
    // relay, so offline play gets another player and another room.
    const bool wentOnAlone = _offlinePlayer == netClient->Me;
    if (wentOnAlone) Reset();
    // The game of the room's master drives the bots. When it gets a new one, it sends the others what has changed in
    // the bots' data.
    netClient->Room->OnBotAdopted.Replace([this] { UpdateBotData(); });
}

void GameHelper::ThisDataReceived(Protocol, Message& message) {
    if (!message.IsRelay() && !message.IsCarKilled()) return;
    try {
        // The packet begins with the id of the member whose car it is about: 4 bytes long, or 8 when the car was
        // killed.
        ByteReader reader(message.Data);
        const auto id =
            message.IsRelay() ? reader.Read<std::uint32_t>() : static_cast<std::uint32_t>(reader.Read<std::int64_t>());
        const auto owner = netClient->Room->GetPlayer(id, Room::AlsoDisconnected);
        if (!owner) return;
        if (message.IsRelay())
            owner->OnReceiveData(message.Data, reader.Offset());
        else
            owner->OnReceiveCarKilled(message.Data, reader.Offset());
    } catch (const std::out_of_range& broken) {
        LogForeignError(std::string("A packet of another player was dropped: ") + broken.what());
    }
}

void GameHelper::ThisDisconnected(DisconnectReason reason) {
    const Room& room = *netClient->Room;
    if (reason == DisconnectReason::GRACEFUL || room.IsFinished()) return;
    const bool isRacing = room.RoomData[RoomWords::AllPlayersReady].AsBool() || room.RoomData.Has(RoomWords::StartTime);
    if (isRacing) GoOnAlone();
}

// The relay's room becomes the offline room. Strangers' cars are driven by this game from now on. Friends' cars are
// taken out: each friend finishes on his own device, so the player hasn't beaten him.
void GameHelper::GoOnAlone() {
    _offlineRoom = netClient->Room;
    _offlinePlayer = netClient->Me;
    _offlineRoom->isOfflineRoom = true;
    _offlineRoom->MasterClientID = _offlinePlayer->ID;
    for (const auto& member : std::vector(_offlineRoom->Clients)) {
        if (!member->IsOtherPlayer()) continue;
        if (_offlineRoom->IsOfFriends()) {
            std::erase(_offlineRoom->Clients, member);
            _offlineRoom->DisconnectedClients.push_back(member);
        } else {
            member->IsBot = true;
        }
    }
    OnLeftAlone();
}

}  // namespace vexa::relay
