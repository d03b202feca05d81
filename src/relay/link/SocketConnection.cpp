#include "relay/link/SocketConnection.h"

#include <stdexcept>

#include "core/values/OrvelDebug.h"
#include "protocol/relay/Bytes.h"
#include "relay/link/SocketHelper.h"

namespace vexa::relay {

static constexpr double LongestLookup = 6, LongestConnecting = 10;  // seconds since the lookup began
static constexpr std::size_t SendBuffer = 32768;

const char* NameOf(Protocol protocol) { return protocol == Protocol::Tcp ? "Tcp" : "Udp"; }

SocketConnection::SocketConnection(std::string host, int port, relay::Protocol protocol)
    : _host(std::move(host)),
      _port(port),
      _protocol(protocol),
      _lookup(RelayServerClientNetUtils::GetIp(_host)),
      _start(RelayServerClientNetUtils::TimestampSeconds()) {
    OrvelDebug::Log(std::string(NameOf(protocol)) + " Start dns lookup: " + _host + " (port: " + std::to_string(port) +
                    ")");
}

void SocketConnection::Send(Message message) {
    if (_toSend.size() + message.Data.size() > SendBuffer) throw std::length_error("too much to send in one frame");
    _toSend += message.Data;
    _isAsking = _isAsking || message.IsPing();  // a ping wants an answer: without one the link counts as silent
    if (!message.IsPing()) _sent.Push(std::move(message));
}

void SocketConnection::Update() {
    if (_lookup && !_isConnecting) _lookup.reset();  // given up
    const double waited = RelayServerClientNetUtils::TimestampSeconds() - _start;
    // Looked at before the time limit: the address may have come during a frame that took long.
    if (_lookup && _lookup->Address.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        _host = _lookup->Address.get();
        _lookup.reset();
        Connect();
    } else if (_isConnecting && waited >= (_lookup ? LongestLookup : LongestConnecting)) {
        LogError(_lookup ? "dns lookup timeout" : "connecting took too long");
        _lookup.reset();
        ReportFailed();
        Disconnect();
    }
    HandleEvents();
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
    const double since = _askedSince;
    return since > 0 && RelayServerClientNetUtils::TimestampSeconds() - since > LongestSilence;
}

void SocketConnection::EndOfFrame(float frame) {
    if (PingData* ping = Ping()) ping->EndOfFrame(frame);
    if (std::exchange(_isAsking, false) && _askedSince == 0)
        _askedSince = RelayServerClientNetUtils::TimestampSeconds();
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
    _askedSince = 0;
    _stream.Add(bytes);
    for (Message& message : Message::GetMultiplayerPackets(_stream)) {
        if (message.IsPing()) UpdatePing(message.Data);
        _received.Push(std::move(message));
    }
    if (_stream.Unfinished() > PacketStream::LongestPacket) throw std::length_error("a packet has no end");
}

void SocketConnection::UpdatePing(const std::string& answer) {
    ByteReader reader(answer);
    const auto sentAt = reader.Read<double>(), answeredAt = reader.Read<double>();  // here, and on the relay's clock
    const double latency = (RelayServerClientNetUtils::TimestampSeconds() - sentAt) * 0.5;
    const double serverTime = answeredAt + latency;
    if (_ownPing) return _ownPing->Set(latency, serverTime);
    _ownPing = std::make_unique<PingData>(latency, serverTime);
    _ping = _ownPing.get();  // from now on the game's thread sees it, too
}

}  // namespace vexa::relay
