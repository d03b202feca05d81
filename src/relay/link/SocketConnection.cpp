#include "relay/link/SocketConnection.h"

#include <stdexcept>

#include "core/values/OrvelDebug.h"
#include "protocol/relay/Bytes.h"
#include "relay/link/SocketHelper.h"

namespace vexa::relay {

// In seconds since connecting began: the relay's address must be found within LongestLookup, and the link must be made
// within LongestConnecting.
static constexpr double LongestLookup = 6, LongestConnecting = 10;
static constexpr std::size_t SendBuffer = 32768;  // bytes that a frame may send

const char* NameOf(Protocol protocol) { return protocol == Protocol::Tcp ? "Tcp" : "Udp"; }

SocketConnection::SocketConnection(std::string host, int port, relay::Protocol protocol)
    : _host(std::move(host)),
      _port(port),
      _protocol(protocol),
      _lookup(RelayServerClientNetUtils::GetIp(_host)),
      _madeAt(RelayServerClientNetUtils::TimestampSeconds()) {
    OrvelDebug::Log(std::string(NameOf(protocol)) + " Start dns lookup: " + _host + " (port: " + std::to_string(port) +
                    ")");
}

void SocketConnection::Send(Message message) {
    if (_toSend.size() + message.Data.size() > SendBuffer) throw std::length_error("too much to send in one frame");
    _toSend += message.Data;
    if (message.IsPing())
        _hasPingToSend = true;
    else
        _sent.Push(std::move(message));  // HandleEvents will pass it to OnDataSent
}

void SocketConnection::Update() {
    if (_isConnecting)
        GoOnConnecting();
    else
        _lookup.reset();  // a link that was closed while it looked up the address needs no answer
    HandleEvents();
}

void SocketConnection::GoOnConnecting() {
    const double waited = RelayServerClientNetUtils::TimestampSeconds() - _madeAt;
    const bool isLookingUp = _lookup.has_value();  // if not, the address is known, and the link is being made
    const bool isFound = isLookingUp && _lookup->Address.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    // An address counts even when the time is up: it may have come during a frame that took long.
    if (isFound) {
        _host = _lookup->Address.get();
        _lookup.reset();
        return Connect();
    }
    const double longest = isLookingUp ? LongestLookup : LongestConnecting;
    if (waited < longest) return;
    LogError(isLookingUp ? "dns lookup timeout" : "connecting took too long");
    _lookup.reset();
    ReportFailed();
    Disconnect();
}

void SocketConnection::HandleEvents() {
    const std::string name = NameOf(_protocol), place = _host + ":" + std::to_string(_port);
    while (const auto connected = _connects.Pop()) {
        if (*connected) {
            Log(name + " connected to " + place);
            OnConnected(*this);
        } else {
            LogError(name + " connection failed to " + place);
            OnConnectionFailed(*this);
        }
    }
    while (auto message = _sent.Pop()) OnDataSent(*this, *message);
    while (auto message = _received.Pop()) OnDataReceived(*this, *message);
    while (const auto reason = _disconnects.Pop()) {
        Log(name + " disconnected from " + place);
        OnDisconnected(*this, *reason);
    }
}

bool SocketConnection::IsSilent() const {
    const double sentAt = _pingSentAt;  // a copy: the sockets' thread may change _pingSentAt at any moment
    return sentAt > 0 && RelayServerClientNetUtils::TimestampSeconds() - sentAt > LongestSilence;
}

void SocketConnection::EndOfFrame(float seconds) {
    if (PingData* ping = Ping()) ping->EndOfFrame(seconds);
    // While an older ping has no answer, _pingSentAt keeps the time of that one.
    if (_hasPingToSend && _pingSentAt == 0) _pingSentAt = RelayServerClientNetUtils::TimestampSeconds();
    _hasPingToSend = false;
    if (!_toSend.empty()) SendData(std::exchange(_toSend, {}));
}

void SocketConnection::ReportConnected() {
    const std::lock_guard lock(_stateLock);
    if (!_isConnecting) return;
    _isConnected = true;
    _isConnecting = false;
    _connects.Push(true);
}

void SocketConnection::ReportFailed() {
    if (ReportDisconnected(DisconnectReason::CONNECTION_FAILED)) _connects.Push(false);
}

bool SocketConnection::ReportDisconnected(DisconnectReason reason) {
    const std::lock_guard lock(_stateLock);
    if (!_isConnected && !_isConnecting) return false;
    _isConnected = _isConnecting = false;
    _disconnects.Push(reason);
    return true;
}

void SocketConnection::Receive(std::string_view bytes) {
    _pingSentAt = 0;  // whatever comes shows that the relay is there, and counts as an answer
    _stream.Add(bytes);
    for (Message& message : Message::GetMultiplayerPackets(_stream)) {
        if (message.IsPing()) UpdatePing(message.Data);
        _received.Push(std::move(message));
    }
    if (_stream.Unfinished() > PacketStream::LongestPacket) throw std::length_error("a packet has no end");
}

void SocketConnection::UpdatePing(const std::string& answer) {
    ByteReader reader(answer);
    const auto sentAt = reader.Read<double>();      // on this device's clock
    const auto answeredAt = reader.Read<double>();  // on the relay's clock
    const double latency = (RelayServerClientNetUtils::TimestampSeconds() - sentAt) * 0.5;
    const double serverTime = answeredAt + latency;
    if (_ping) return _ping->Set(latency, serverTime);
    _ping = std::make_unique<PingData>(latency, serverTime);
    _hasPing = true;  // only now may the game's thread use _ping
}

}  // namespace vexa::relay
