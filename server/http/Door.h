#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <unordered_map>

#include "protocol/relay/Asio.h"

namespace server {

// Why no server can listen at this port now, in words for people; empty when it can.
std::string DoorTrouble(const std::string& address, int port);

// Ends a connection at once. What hasn't arrived at the other end is dropped.
void HangUp(asio::ip::tcp::socket& socket);

// An open port of a server. It accepts new connections and hands each of them to the function that Open was given.
class Door {
public:
    // How many new connections from one home are accepted in a second. All devices at one home share an address, which
    // HomeOf returns.
    static constexpr int MostOfHome = 1000;

    explicit Door(asio::io_context& context) : _acceptor(context), _pause(context) {}

    // False when another program holds the port.
    bool Listen(const asio::ip::tcp::endpoint& place);
    // Listens with a socket that another process has opened at an IPv4 address. `listening` is the socket's number.
    // False when it can't be used.
    bool TakeOver(int listening);
    int Port() const { return _acceptor.is_open() ? _acceptor.local_endpoint().port() : 0; }

    // `onGuest` takes over each new connection. `onFull` runs when this process can't open more files: some connection
    // must be closed.
    void Open(std::function<void(asio::ip::tcp::socket)> onGuest, std::function<void()> onFull);

private:
    void Accept();
    // Takes in the next connection. The error is would_block when none waits.
    asio::error_code TakeIn();
    // Counts one more new connection from the address's home. False when there were too many in this second.
    bool MayEnter(const asio::ip::address& address);

    asio::ip::tcp::acceptor _acceptor;
    asio::steady_timer _pause;  // after a failure, before the next connection is taken in
    std::function<void(asio::ip::tcp::socket)> _onGuest;
    std::function<void()> _onFull;
    std::unordered_map<std::string, int> _knocks;  // new connections of each home in this second
    std::chrono::steady_clock::time_point _secondBegan;
};

}  // namespace server
