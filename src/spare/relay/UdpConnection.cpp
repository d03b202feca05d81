/*
 * Sends messages to a relay as UDP datagrams. UdpLink creates the connection for a client, checks
 * whether the client may send, and passes messages on; UdpConnection posts its socket work to the
 * network thread, so the socket is used there alone. Results come back through the Report calls
 * and the connection events. DnsLookup is separate: it waits for an address frame by frame and
 * then calls back.
 */
#include "spare/relay/UdpConnection.h"

#include <chrono>

#include "relay/link/NetThread.h"
#include "relay/link/SocketHelper.h"
#include "spare/core/TavloThreadDispatcher.h"

namespace vexa::relay {

using asio::ip::udp;

static constexpr int SocketBuffer = 8192;

UdpConnection::UdpConnection(const std::string& host, int port)
    : SocketConnection(host, port, relay::Protocol::Udp), _socket(NetThread()) {}

void UdpConnection::Connect() {
    TavloThreadDispatcher::Log("Udp connecting to " + Host() + ":" + std::to_string(Port()));
    asio::post(NetThread(), [self = Self()] {
        // The connection may have been ended between Connect and this handler; then no socket is
        // opened.
        if (!self->IsConnecting()) return;
        asio::error_code failure;
        // make_address takes a numeric address and fails on a host name. Each later step runs only
        // if `failure` is still clear, so the first error is the one reported.
        const udp::endpoint relay(asio::ip::make_address(self->Host(), failure),
                                  static_cast<unsigned short>(self->Port()));
        if (!failure) self->_socket.open(relay.protocol(), failure);
        if (!failure) self->_socket.set_option(udp::socket::receive_buffer_size(SocketBuffer), failure);
        if (!failure) self->_socket.set_option(udp::socket::send_buffer_size(SocketBuffer), failure);
        // For UDP, this sends nothing and just fixes the peer. Being connected therefore doesn't
        // show that the relay can be reached.
        if (!failure) self->_socket.connect(relay, failure);
        if (failure) return self->Fail(failure.message(), DisconnectReason::CONNECTION_FAILED);
        self->ReportConnected();
        self->Read();
    });
}

void UdpConnection::Read() {
    _socket.async_receive(asio::buffer(_readBuffer), [self = Self()](asio::error_code failure, std::size_t count) {
        // Closing the socket also ends a pending receive with an error. That mustn't be reported
        // as a second failure.
        if (!self->_socket.is_open()) return;
        if (failure) return self->Fail(failure.message(), DisconnectReason::ERROR);
        // The game only sends datagrams, and no relay answers them. One that comes in is an error, and is dropped.
        if (count > 0) TavloThreadDispatcher::LogError("SocketConnection::DataReceived(): UDP is not supported.");
        self->Read();
    });
}

void UdpConnection::SendData(std::string bytes) {
    asio::post(NetThread(), [self = Self(), bytes = std::move(bytes)] {
        asio::error_code failure;
        // On a closed socket the bytes are dropped without an error, since `failure` stays clear.
        if (self->_socket.is_open()) self->_socket.send(asio::buffer(bytes), 0, failure);
        if (failure) self->Fail(failure.message(), DisconnectReason::ERROR);
    });
}

void UdpConnection::Fail(const std::string& reason, DisconnectReason kind) {
    TavloThreadDispatcher::LogError(reason);
    asio::error_code ignored;
    _socket.close(ignored);
    if (kind == DisconnectReason::CONNECTION_FAILED)
        ReportFailed();
    else
        ReportDisconnected(kind);
}

void UdpConnection::Disconnect() {
    // Reported at once on the caller's thread, while the socket closes later on the network
    // thread.
    ReportDisconnected(DisconnectReason::GRACEFUL);
    asio::post(NetThread(), [self = Self()] {
        asio::error_code ignored;
        self->_socket.close(ignored);
    });
}

UdpLink::UdpLink(NetClient& client, const std::string& host, int udpPort) : _client(client) {
    _listener = SocketConnection::OnConnected.Add([this](SocketConnection& connection) {
        // The event is shared by all connections. While Udp is null, as when the relay has no UDP
        // port, nothing matches.
        if (&connection != Udp.get()) return;
        Log("Connected: Udp");
        NetClient::OnConnected(_client, Protocol::Udp);
    });
    if (udpPort <= 0) return;  // the relay takes no datagrams
    NetClient::OnBeginConnect(client, Protocol::Udp);
    // The SocketHelper connects it in the next frame.
    Udp = SocketHelper::Instance().AllConnections.emplace_back(std::make_shared<UdpConnection>(host, udpPort));
}

UdpLink::~UdpLink() {
    SocketConnection::OnConnected.Remove(_listener);
    if (Udp) Udp->Disconnect();
}

void UdpLink::Send(Message message) {
    const std::uint32_t me = _client.Me->ID;
    // A message that can't go out now is logged and dropped, not kept for later.
    if (!Udp) return Log("Cannot send because no Udp connection");
    if (me == 0) return Log("Cannot send data with client id 0");
    if (!_client.Room->HasJoinedRoom) return Log("Cannot send data because not joined room!");
    // With own id 7, a message with PlayerID 0 goes out as 7, and one with PlayerID 12 stays 12.
    const std::uint32_t sender = message.PlayerID ? message.PlayerID : me;  // a master also sends for his bots
    message.AddClientId(sender);
    message.CompressData();
    Udp->Send(std::move(message));
}

static Routine Await(std::shared_ptr<RelayServerClientNetUtils::Lookup> lookup,
                     std::function<void(const std::string&)> callback) {
    // A wait of zero seconds just polls, so the frame isn't held up by a slow lookup.
    co_await Until([lookup] { return lookup->Address.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    callback(lookup->Address.get());
}

void DnsLookup(const std::string& host, std::function<void(const std::string&)> callback) {
    using Lookup = RelayServerClientNetUtils::Lookup;
    SocketHelper::Instance().Start(
        Await(std::make_shared<Lookup>(RelayServerClientNetUtils::GetIp(host)), std::move(callback)));
}

}  // namespace vexa::relay
