#pragma once

#include "relay/link/SocketConnection.h"
#include "relay/room/Room.h"

namespace vexa::relay {

struct ConnectData {
    std::string host;
    int tcpPort = 0;
    // The room that is joined as soon as the link is made. When it is empty, no room is joined until JoinRoom is
    // called.
    std::string roomName;
    Json roomData;  // the first data of the room, if it doesn't exist yet

    static void Describe(auto& type) {
        type.Field("host", &ConnectData::host);
        type.Field("tcpPort", &ConnectData::tcpPort);
        type.Field("roomName", &ConnectData::roomName);
        type.Field("roomData", &ConnectData::roomData);
    }
};

// This device as a member of a room on a relay. All objects of this class share the signals. The first parameter of a
// signal is the NetClient that sends it.
class NetClient {
public:
    static inline Signal<NetClient&, Protocol> OnBeginConnect, OnConnected, OnConnectionFailed;
    static inline Signal<NetClient&, DisconnectReason> OnDisconnected;
    // OnDataSent tells of every message. OnDataReceived leaves out the news of this client's own room and its members:
    // for them there are the signals below.
    static inline Signal<NetClient&, Protocol, Message&> OnDataReceived, OnDataSent;
    static inline Signal<NetClient&> OnBeginJoinRoom, OnJoinedRoom, OnRoomDataChanged;
    static inline Signal<NetClient&, Player&> OnPlayerJoined, OnPlayerLeft, OnPlayerDataChanged;
    static inline Signal<NetClient&, Player*> OnMasterChanged;  // null when the new master isn't known here yet

    std::shared_ptr<SocketConnection> Tcp;  // null while there is no link
    std::shared_ptr<relay::Room> Room = std::make_shared<relay::Room>("tempRoom");
    const std::shared_ptr<Player> Me = std::make_shared<Player>(0);

    NetClient();
    ~NetClient();
    NetClient(const NetClient&) = delete;

    // Ends the earlier link, if there is one. The signals above tell whether the new one is made.
    void Connect(const ConnectData& to);
    void Reconnect() { Connect(ConnectData(_connectInfo)); }  // a copy, as Connect sets _connectInfo
    // Joins the room with this name. Without a name, joins the room that was named to Connect.
    void JoinRoom(const std::string& name = "");
    void Disconnect(DisconnectReason reason);
    void Send(Message message);

    // Set a field of this member's or the room's data, and send what has changed since the last time. Without arguments
    // they only send.
    void UpdateClientData(std::string_view key, Json value);
    void UpdateClientData();
    void UpdateRoomData(std::string_view key, Json value);  // the master only
    void UpdateRoomData();
    void RequestRoomData();  // asks for a list of all open rooms; OnDataReceived brings the answer

    // Called once in each frame: sends the pings, and ends the link when the relay has fallen silent.
    void Update(float frame);

    void DebugDropConnection();
    void DebugFailConnection() { OnConnectionFailed(*this, Protocol::Tcp); }

    bool IsConnected() const { return Tcp && Tcp->IsReady(); }
    bool IsConnectedOrConnecting() const { return Tcp && (Tcp->IsReady() || Tcp->IsConnecting()); }
    PingData* GetPing() const { return Tcp ? Tcp->Ping() : nullptr; }

private:
    void ListenToRoom();
    void SendPing();
    void Receive(Message& message);
    void Apply(const Json& command, Message& message);

    ConnectData _connectInfo;                 // of the last Connect
    Json _previousRoomData = Json::Object();  // the room's data as the relay knows it
    double _pingTimer;                        // seconds since the last ping
    // The numbers of this object's listeners to the signals of SocketConnection, by which they are removed in the end.
    int _connected, _failed, _disconnected, _received, _sent;
};

}  // namespace vexa::relay
