#include "relay/session/GameHelper.h"

#include "core/flow/TheOne.h"
#include "protocol/relay/Bytes.h"
#include "relay/session/LevelHelper.h"

namespace vexa::relay {

GameHelper& GameHelper::Session() { return TheOne<GameHelper>("Game Helper"); }

void GameHelper::OnAwake() {
    NetHelper::OnAwake();
    Reset();
    _itemListener = PlayerItem::OnSend.Add([this](Message& message) { Send(message); });
}

void GameHelper::OnDestroyed() {
    PlayerItem::OnSend.Remove(_itemListener);
    NetHelper::OnDestroyed();
}

void GameHelper::Reset() {
    _offlinePlayer = std::make_shared<Player>(1);
    _offlineRoom = std::make_shared<Room>("offlineRoom");
}

void GameHelper::UpdateOffline() {
    if (!_offlinePlayer->IsMe) _offlinePlayer->Init();
    Room& room = *_offlineRoom;
    if (!room.Clients.empty()) return;
    room.RoomData = Json::Object();
    room.isOfflineRoom = room.HasJoinedRoom = true;
    room.MasterClientID = _offlinePlayer->ID;
    _offlinePlayer->Room = _offlineRoom;
    room.RoomData.Set("spawnOrder", Json::Array());
    if (LevelHelper::CurrentGameType == GameType::GHOST) return;
    room.Clients.push_back(_offlinePlayer);
    room.RoomData.Set("spawnOrder", Json::Array({static_cast<std::int64_t>(_offlinePlayer->ID)}));
}

std::shared_ptr<Room> GameHelper::GetRoom() {
    if (IsOnline()) return netClient->Room;
    UpdateOffline();
    return _offlineRoom;
}

std::shared_ptr<Player> GameHelper::GetLocalPlayer() {
    if (IsOnline()) return netClient->Me;
    UpdateOffline();
    return _offlinePlayer;
}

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
    for (const auto& member : std::vector(GetRoom()->Clients)) {
        if (!member->IsBot || member->UpdateDeltaClientData().IsNull()) continue;
        Send(member->ClientDataMessage());
        OnPlayerDataChanged(*member);
    }
}

void GameHelper::KickPlayer(std::uint32_t id) {
    if (!GetLocalPlayer()->IsMaster()) return LogError("Cannot kick because not master");
    Send({Json::Object({{"Kick", static_cast<std::int64_t>(id)}}), Message::CommandPacket});
}

void GameHelper::SetSpawnOrder(std::vector<std::uint32_t> ids, bool random) {
    if (random) RelayServerClientNetUtils::Random().Shuffle(ids);
    Json order = Json::Array();
    for (const std::uint32_t id : ids) order.Add(static_cast<std::int64_t>(id));
    UpdateRoomData("spawnOrder", std::move(order));
}

void GameHelper::ThisBeginConnect(Protocol) {
    netClient->Room->OnBotAdopted.Replace([this] { UpdateBotData(); });
}

void GameHelper::ThisDataReceived(Protocol, Message& message) {
    if (!message.IsRelay()) return;
    try {
        ByteReader reader(message.Data);
        const auto owner = netClient->Room->GetPlayer(reader.Read<std::uint32_t>(), true);
        if (owner) owner->OnReceiveData(message.Data, reader.Offset());
    } catch (const std::out_of_range& broken) {
        LogError(std::string("A packet of another player was dropped: ") + broken.what());
    }
}

}  // namespace vexa::relay
