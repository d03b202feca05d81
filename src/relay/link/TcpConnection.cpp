/*
 * Carries the bytes of one relay link over a TCP socket. Connect, Write and Disconnect post their
 * socket work to the sockets' thread, where the handlers run too, so the socket needs no lock.
 * Once connected, each finished read starts the next one, while EndOfFrame starts at most one
 * write at a time from what waits in _messageQueue. Handlers hold a shared pointer to the link,
 * which keeps it alive until they have run.
 */
#include "relay/link/TcpConnection.h"

#include "protocol/relay/Asio.h"
#include "relay/link/NetThread.h"

namespace vexa::relay {

using asio::ip::tcp;

static constexpr int SocketBuffer = 32768;

TcpConnection::TcpConnection(const std::string& host, int port)
    : SocketConnection(host, port, relay::Protocol::Tcp), _socket(NetThread()) {}

void TcpConnection::Connect() {
    Log("Tcp connecting to " + Host() + ":" + std::to_string(Port()));
    asio::post(NetThread(), [self = Self()] {
        // The link may have ended while this task waited its turn, for example by Disconnect; then
        // no socket is opened.
        if (!self->IsConnecting()) return;
        asio::error_code failure;
        const tcp::endpoint place(asio::ip::make_address(self->Host(), failure),
                                  static_cast<unsigned short>(self->Port()));
        if (!failure) self->_socket.open(place.protocol(), failure);
        if (failure) return self->Fail(failure.message(), DisconnectReason::CONNECTION_FAILED);
        // A failure to set these options is ignored: the link works without them, only less
        // promptly.
        self->_socket.set_option(tcp::no_delay(true), failure);
        self->_socket.set_option(tcp::socket::receive_buffer_size(SocketBuffer), failure);
        self->_socket.set_option(tcp::socket::send_buffer_size(SocketBuffer), failure);
        self->_socket.async_connect(place, [self](asio::error_code refused) {
            if (!self->_socket.is_open()) return;  // closed by the game
            if (refused) return self->Fail(refused.message(), DisconnectReason::CONNECTION_FAILED);
            self->ReportConnected();
            self->Read();
        });
    });
}

void TcpConnection::Read() {
    _socket.async_read_some(asio::buffer(_readBuffer), [self = Self()](asio::error_code failure, std::size_t count) {
        if (!self->_socket.is_open()) return;
        if (failure == asio::error::eof) return self->Fail("", DisconnectReason::SERVER_CLOSED);
        if (failure) return self->Fail(failure.message(), DisconnectReason::ERROR);
        try {
            // Receive throws when a packet has no end. The stream can't be followed from there, so
            // the link ends.
            self->Receive({self->_readBuffer.data(), count});
        } catch (const std::exception& broken) {
            return self->Fail(broken.what(), DisconnectReason::ERROR);
        }
        self->Read();
    });
}

void TcpConnection::EndOfFrame(float seconds) {
    SocketConnection::EndOfFrame(seconds);
    // A second async_write before the first has finished could mix the bytes of both, so messages
    // wait for a later frame.
    if (_isSending || _messageQueue.empty()) return;
    if (_messageQueue.size() == 1) {
        std::string only = std::move(_messageQueue.front());
        _messageQueue.clear();
        return Write(std::move(only));
    }
    // Several messages have waited while the link was busy. They are sent together, but without car states that are out
    // of date by now.
    std::string all;
    for (const std::string& bytes : std::exchange(_messageQueue, {})) all += bytes;
    Backlog backlog = KeepNewestCarStates(all);
    Log("Combined " + std::to_string(backlog.Packets) + " packets into one, total bytes: " +
        std::to_string(backlog.Bytes.size()) + ", queue size: 0, skipped messages: " + std::to_string(backlog.Skipped));
    Write(std::move(backlog.Bytes));
}

void TcpConnection::Write(std::string bytes) {
    _isSending = true;
    // asio::buffer only points at the bytes, so both handlers share ownership of them until the
    // write is done.
    asio::post(NetThread(), [self = Self(), bytes = std::make_shared<const std::string>(std::move(bytes))] {
        asio::async_write(self->_socket, asio::buffer(*bytes), [self, bytes](asio::error_code failure, std::size_t) {
            if (failure && self->_socket.is_open()) self->Fail(failure.message(), DisconnectReason::ERROR);
            self->_isSending = false;
        });
    });
}

void TcpConnection::Close() {
    asio::error_code ignored;
    _socket.close(ignored);
}

void TcpConnection::Fail(const std::string& reason, DisconnectReason kind) {
    if (!reason.empty()) LogError(reason);
    // Closing comes first: handlers that are still pending then find the socket closed and report
    // no second failure.
    Close();
    if (kind == DisconnectReason::CONNECTION_FAILED)
        ReportFailed();
    else
        ReportDisconnected(kind);
}

void TcpConnection::Disconnect() {
    // The first reason reported wins. After ReportFailed, for example, this reports nothing, and
    // only the closing is left to do.
    ReportDisconnected(DisconnectReason::GRACEFUL);
    asio::post(NetThread(), [self = Self()] { self->Close(); });
}

}  // namespace vexa::relay
