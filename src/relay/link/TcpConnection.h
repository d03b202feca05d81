#pragma once

#include <array>

#include "protocol/relay/Asio.h"
#include "relay/link/SocketConnection.h"

namespace vexa::relay {

// A link over TCP. Messages wait while earlier ones are being written. Then all that have gathered are sent together,
// without car states that are out of date.
class TcpConnection : public SocketConnection {
public:
    TcpConnection(const std::string& host, int port);

    void Disconnect() override;
    bool IsReady() const override { return IsConnected(); }
    std::size_t QueueSize() const override { return _messageQueue.size(); }
    void EndOfFrame(float seconds) override;

protected:
    void Connect() override;
    void SendData(std::string bytes) override { _messageQueue.push_back(std::move(bytes)); }

private:
    void Read();
    void Write(std::string bytes);
    void Close();
    void Fail(const std::string& reason, DisconnectReason kind);

    std::shared_ptr<TcpConnection> Self() { return std::static_pointer_cast<TcpConnection>(shared_from_this()); }

    asio::ip::tcp::socket _socket;  // touched by the sockets' thread only
    std::array<char, 32768> _readBuffer;
    std::deque<std::string> _messageQueue;
    std::atomic<bool> _isSending = false;
};

}  // namespace vexa::relay
