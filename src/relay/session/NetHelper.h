#pragma once

#include "core/values/MonoSingleton.h"
#include "protocol/relay/Refusals.h"
#include "relay/room/NetClient.h"
#include "relay/session/RPCHelper.h"

namespace vexa::relay {

// Base of the game's long-lived connections to relays: for the race, the search for a race, and the chats. There is one
// object of each type, and each has a client of its own, which holds the link. Whatever happens to that client is told
// twice: first a signal below is sent, then the `This...` function of the same name is called.
template <class T>
class NetHelper : public MonoSingleton<T> {
public:
    static inline Signal<Protocol> OnConnected, OnConnectionFailed, OnBeginConnect;
    static inline Signal<DisconnectReason> OnDisconnected;
    static inline Signal<Protocol, Message&> OnDataReceived, OnDataSent;
    static inline Signal<Player&> OnPlayerJoined, OnPlayerLeft, OnPlayerDataChanged;
    static inline Signal<Player*> OnMasterChanged;
    static inline Signal<> OnRoomDataChanged, OnBeginJoinRoom, OnJoinedRoom;

    std::unique_ptr<NetClient> netClient;
    RPCHelper rpcHelper;
    std::string KickReason;  // why the relay last sent the player away

    // Begins to connect. OnConnected or OnConnectionFailed tells how that has ended.
    void Connect(const ConnectData& to) {
        _connectInfo = to;
        netClient->Connect(to);
        // The link isn't there yet, though the log says "Connected".
        Log("Connected with " + ToJson(_connectInfo).Text());
    }
    void Reconnect() {
        Log("Reconnect with " + ToJson(_connectInfo).Text());
        Connect(_connectInfo);
    }
    void Disconnect(DisconnectReason reason) {
        if (netClient) netClient->Disconnect(reason);
    }
    // The message is dropped while the link isn't ready.
    void Send(Message message) {
        if (netClient && netClient->IsConnected()) netClient->Send(std::move(message));
    }
    // The relay's clock; the game's own until the relay has sent its time.
    double ServerTimeTcp() const {
        const PingData* ping = netClient ? netClient->GetPing() : nullptr;
        return ping ? ping->RealServerTime() : Time::Now();
    }
    // The same clock for physics: it goes on by one step in each fixed step.
    double ServerTimeTcpFixedTime() const {
        const PingData* ping = netClient ? netClient->GetPing() : nullptr;
        return ping ? ping->RealServerTimeFixedTime() : Time::Now();
    }

    void OnAwake() override {
        netClient = std::make_unique<NetClient>();
        Forward(NetClient::OnBeginJoinRoom, OnBeginJoinRoom, &NetHelper::ThisJoinRoom);
        Forward(NetClient::OnRoomDataChanged, OnRoomDataChanged, &NetHelper::ThisRoomDataChanged);
        Forward(NetClient::OnPlayerDataChanged, OnPlayerDataChanged, &NetHelper::ThisPlayerDataChanged);
        Forward(NetClient::OnPlayerLeft, OnPlayerLeft, &NetHelper::ThisPlayerLeft);
        Forward(NetClient::OnPlayerJoined, OnPlayerJoined, &NetHelper::ThisPlayerJoined);
        Forward(NetClient::OnDataSent, OnDataSent, &NetHelper::ThisDataSent);
        Forward(NetClient::OnDataReceived, OnDataReceived, &NetHelper::Receive);
        Forward(NetClient::OnDisconnected, OnDisconnected, &NetHelper::ThisDisconnected);
        Forward(NetClient::OnConnectionFailed, OnConnectionFailed, &NetHelper::ThisConnectionFailed);
        Forward(NetClient::OnConnected, OnConnected, &NetHelper::ThisConnected);
        Forward(NetClient::OnBeginConnect, OnBeginConnect, &NetHelper::ThisBeginConnect);
        Forward(NetClient::OnMasterChanged, OnMasterChanged, &NetHelper::ThisMasterChanged);
        Forward(NetClient::OnJoinedRoom, OnJoinedRoom, &NetHelper::ThisJoinedRoom);
    }
    void OnFrame() override {
        if (netClient) netClient->Update(Time::Delta());
    }
    void OnDestroyed() override {
        _isGone = true;
        Disconnect(DisconnectReason::GRACEFUL);
    }

protected:
    virtual void ThisJoinRoom() {}  // for OnBeginJoinRoom: the player has asked to be let in, but isn't in yet
    virtual void ThisRoomDataChanged() {}
    virtual void ThisPlayerDataChanged(Player&) {}
    virtual void ThisPlayerLeft(Player&) {}
    virtual void ThisPlayerJoined(Player&) {}
    virtual void ThisDataSent(Protocol, Message&) {}
    virtual void ThisDataReceived(Protocol, Message&) {}
    virtual void ThisDisconnected(DisconnectReason) {}
    virtual void ThisConnectionFailed(Protocol) {}
    virtual void ThisConnected(Protocol) {}
    virtual void ThisBeginConnect(Protocol) {}
    virtual void ThisMasterChanged(Player*) {}
    virtual void ThisJoinedRoom() {}

private:
    // Sends the signal `to` and calls `hook` whenever this helper's own client sends the signal `from`. All clients
    // share the signals of NetClient, so what comes from other clients is left out.
    template <class... Args>
    void Forward(Signal<NetClient&, Args...>& from, Signal<Args...>& to, void (NetHelper::*hook)(Args...)) {
        from.Add(this, [this, &to, hook](NetClient& client, Args... args) {
            if (_isGone || &client != netClient.get()) return;
            to(args...);
            (this->*hook)(args...);
        });
    }

    void Receive(Protocol protocol, Message& message) {
        // Another member of the room may call a function in this game by a message. Parse runs that function, and then
        // the message needs nothing more.
        const bool isDone = protocol == Protocol::Tcp && rpcHelper.Parse(message);
        if (isDone) return;
        if (message.IsCommand() && message.Json()["Kicked"].AsBool()) {
            const std::string& told = message.Json()["Reason"].AsString();
            KickReason = told.empty() ? Refusals::Kicked : told;
            Log("KICKED: " + KickReason);
            Disconnect(KickReason == Refusals::RaceActive ? DisconnectReason::RACE_ACTIVE : DisconnectReason::KICKED);
        }
        ThisDataReceived(protocol, message);
    }

    ConnectData _connectInfo;  // the last relay and room that it connected to
    bool _isGone = false;      // this object was destroyed: what its closing link still tells doesn't count
};

}  // namespace vexa::relay
