#include "relay/room/NetClient.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/base/LogForeign.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "relay/link/SocketHelper.h"

namespace vexa::relay {

// What a room and its members say of themselves is JSON, of which each device has a copy. A change is sent as a delta:
// it holds only what is new.

static constexpr Protocol Link = Protocol::Tcp;

NetClient::NetClient() : _pingTimer(EnvironmentSettings::Active().NetworkPingingInterval) {  // a ping is due at once
    Me->Init();
    // These signals tell of the links of all clients. This client only listens to its own one.
    const auto isOurs = [this](const SocketConnection& connection) { return &connection == Tcp.get(); };
    _connected = SocketConnection::OnConnected.Add([=, this](SocketConnection& connection) {
        if (!isOurs(connection)) return;
        Log("Connected: Tcp");
        SendPing();
        if (!Room->Name.empty()) JoinRoom();
        OnConnected(*this, Link);
    });
    _failed = SocketConnection::OnConnectionFailed.Add([=, this](SocketConnection& connection) {
        if (isOurs(connection)) OnConnectionFailed(*this, Link);
    });
    _disconnected = SocketConnection::OnDisconnected.Add([=, this](SocketConnection& connection, DisconnectReason why) {
        if (!isOurs(connection)) return;
        Tcp.reset();  // before the listeners hear of it, as they may connect anew
        OnDisconnected(*this, why);
    });
    _received = SocketConnection::OnDataReceived.Add([=, this](SocketConnection& connection, Message& message) {
        if (isOurs(connection)) Receive(message);
    });
    _sent = SocketConnection::OnDataSent.Add([=, this](SocketConnection& connection, Message& message) {
        if (isOurs(connection)) OnDataSent(*this, Link, message);
    });
}

NetClient::~NetClient() {
    SocketConnection::OnConnected.Remove(_connected);
    SocketConnection::OnConnectionFailed.Remove(_failed);
    SocketConnection::OnDisconnected.Remove(_disconnected);
    SocketConnection::OnDataReceived.Remove(_received);
    SocketConnection::OnDataSent.Remove(_sent);
    if (Tcp) Tcp->Disconnect();
}

// Passes each signal of the room on to the client's own signal of that name. So a listener of the client always
// hears of its current room, also after the client has changed rooms.
void NetClient::ListenToRoom() {
    Room->OnJoinedRoom.Add([this] { OnJoinedRoom(*this); });
    Room->OnPlayerJoined.Add([this](Player& player) { OnPlayerJoined(*this, player); });
    Room->OnPlayerLeft.Add([this](Player& player) { OnPlayerLeft(*this, player); });
    Room->OnPlayerDataChanged.Add([this](Player& player) { OnPlayerDataChanged(*this, player); });
    Room->OnMasterChanged.Add([this](Player* master) { OnMasterChanged(*this, master); });
    Room->OnRoomDataChanged.Add([this] { OnRoomDataChanged(*this); });
}

static void StopListeningTo(Room& room) {
    room.OnJoinedRoom.Clear();
    room.OnPlayerJoined.Clear();
    room.OnPlayerLeft.Clear();
    room.OnPlayerDataChanged.Clear();
    room.OnMasterChanged.Clear();
    room.OnRoomDataChanged.Clear();
}

void NetClient::Connect(const ConnectData& to) {
    _connectInfo = to;
    if (Tcp) std::exchange(Tcp, nullptr)->Disconnect();

    // After a lost link, a race may go on offline in the old room. This client no longer tells what happens there.
    StopListeningTo(*Room);
    Room = std::make_shared<relay::Room>(to.roomName);
    ListenToRoom();
    if (to.roomData.IsObject()) Room->RoomData = to.roomData;
    _previousRoomData = Json::Object();

    Me->Room = Room;
    Me->Init();
    Me->ID = 0;

    OnBeginConnect(*this, Link);
    Tcp = SocketHelper::Instance().CreateConnection(to.host, to.tcpPort);
}

void NetClient::JoinRoom(const std::string& name) {
    if (!name.empty()) Room->Name = name;
    // A member's data always goes as a delta. The relay knows nothing of this member yet, so the delta holds all of it.
    // The room's data goes as it is: the relay takes it only if it has to make the room.
    const Json data = JsonDelta::Diff(Json::Object(), Me->ClientData);
    Send({Json::Object({{"Room", Room->Name},
                        {"ClientData", data},
                        {"UniqueId", User::Me().UniqueId()},
                        {"RoomData", Room->RoomData}}),
          Message::CommandPacket});
    Log("ClientData @ join: " + data.Text());
    OnBeginJoinRoom(*this);
}

void NetClient::Disconnect(DisconnectReason reason) {
    if (!Tcp) return;
    std::exchange(Tcp, nullptr)->Disconnect();
    OnDisconnected(*this, reason);  // the link's own signal is no longer heard, as Tcp is null
}

void NetClient::Send(Message message) {
    if (!Tcp) return Log("Cannot send because no Tcp connection");
    message.CompressData();
    try {
        Tcp->Send(std::move(message));
    } catch (const std::length_error& full) {
        LogError(std::string("A packet was dropped: ") + full.what());
    }
}

void NetClient::UpdateClientData(std::string_view key, Json value) {
    Me->ClientData.Set(key, std::move(value));
    UpdateClientData();
}

void NetClient::UpdateClientData() {
    Log("UpdateClientData");
    const bool hasChanges = !Me->UpdateDeltaClientData().IsNull();
    if (!hasChanges) return LogError("no changes");
    Log("send new clientdata");
    Send(Me->ClientDataMessage());  // holds the changes that UpdateDeltaClientData has found
    OnPlayerDataChanged(*this, *Me);
}

void NetClient::UpdateRoomData(std::string_view key, Json value) {
    if (!Me->IsMaster()) return LogError("Cannot update room data because not master!");
    Room->RoomData.Set(key, std::move(value));
    UpdateRoomData();
}

void NetClient::UpdateRoomData() {
    if (!Me->IsMaster()) return LogError("Cannot update room data because not master!");
    const Json delta = JsonDelta::Diff(_previousRoomData, Room->RoomData);
    if (delta.IsNull()) return LogError("Don't update room data because no changes");
    Log("Update room data: " + delta.Text());
    _previousRoomData = Room->RoomData;
    Send({Json::Object({{"RoomData", delta}}), Message::CommandPacket});
    OnRoomDataChanged(*this);
}

// Asks for the list of all open rooms, which comes by OnDataReceived.
void NetClient::RequestRoomData() { Send({Json::Object({{"ListRooms", "true"}}), Message::CommandPacket}); }

void NetClient::Update(float frame) {
    if (Tcp && Tcp->IsSilent()) {
        LogWarning("The relay has fallen silent");
        Disconnect(DisconnectReason::ERROR);
    }
    if (!Tcp) return;
    _pingTimer += static_cast<double>(frame);
    if (_pingTimer < EnvironmentSettings::Active().NetworkPingingInterval) return;
    _pingTimer = 0;
    SendPing();
}

void NetClient::SendPing() {
    if (!Tcp || !Tcp->IsConnected()) return;
    std::string time;
    AddBytes(time, RelayServerClientNetUtils::TimestampSeconds());
    Send({std::move(time), Message::PingPacket});
}

void NetClient::DebugDropConnection() {
    if (IsConnected()) Disconnect(DisconnectReason::ERROR);
}

void NetClient::Receive(Message& message) {
    if (!message.IsCommand()) return OnDataReceived(*this, Link, message);
    const Json& command = message.Json();
    if (command.IsNull())
        return LogError("Message is set as command but json is null: " + std::to_string(message.Data.size()) +
                        " bytes");
    try {
        Apply(command, message);
    } catch (const std::exception& failure) {
        LogForeignError(failure.what() + (": " + command.Text()));
    }
}

void NetClient::Apply(const Json& command, Message& message) {
    const auto ownId = static_cast<std::uint32_t>(command["ClientID"].AsInt());
    if (ownId != 0) Me->ID = ownId;
    if (command.Has("Room")) {  // all of the room that this client has joined
        Room->Parse(command["Room"], Me);
        _previousRoomData = Room->RoomData;
    } else if (command.Has("RoomData")) {
        Room->SetRoomData(command["RoomData"]);
        _previousRoomData = Room->RoomData;
    } else if (command.Has("Client")) {  // a new member, or new data of one
        if (!Room->ParseClient(command["Client"], Me, /*isRoomInit=*/false)) LogError("Client was not found!");
    } else if (command.Has("ClientLeft")) {
        Room->ParseClientLeft(command);
    } else {
        OnDataReceived(*this, Link, message);
    }
}

}  // namespace vexa::relay
