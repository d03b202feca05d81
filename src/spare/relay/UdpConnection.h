#pragma once

#include <array>

#include "protocol/relay/Asio.h"
#include "relay/room/NetClient.h"

#include <asio/ip/udp.hpp>

namespace vexa::relay {

// A link that sends datagrams. What comes back is dropped: no relay answers them.
class UdpConnection : public SocketConnection {
public:
    UdpConnection(const std::string& host, int port);

    void Disconnect() override;
    bool IsReady() const override { return IsConnected(); }
    std::size_t QueueSize() const override { return 0; }

protected:
    void Connect() override;
    void SendData(std::string bytes) override;

private:
    void Read();
    void Fail(const std::string& reason, DisconnectReason kind);
    std::shared_ptr<UdpConnection> Self() { return std::static_pointer_cast<UdpConnection>(shared_from_this()); }

    asio::ip::udp::socket _socket;  // touched by the sockets' thread only
    std::array<char, 8192> _readBuffer;
};

// Sends datagrams for a member of a room. His usual link to the relay goes on beside it.
class UdpLink {
public:
    std::shared_ptr<SocketConnection> Udp;  // none for port 0

    UdpLink(NetClient& client, const std::string& host, int udpPort);
    ~UdpLink();
    UdpLink(const UdpLink&) = delete;

    // Sends the message to the member's room. While he is in no room, nothing is sent, and the log says so.
    void Send(Message message);

private:
    NetClient& _client;
    int _listener;  // its number at SocketConnection::OnConnected, for removing it
};

// Calls back on the game's thread with the host's address, once it is found.
void DnsLookup(const std::string& host, std::function<void(const std::string& address)> callback);

}  // namespace vexa::relay
