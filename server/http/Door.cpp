#include "server/http/Door.h"

#include <linux/sockios.h>
#include <netdb.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

#include "server/http/HomeOf.h"

namespace server {

using asio::ip::tcp;

// New connections wait in a queue of the system until they are taken in. When the queue is full, the system refuses
// more.
static constexpr int MostInQueue = 4096;
// The most new connections that are taken in before the open connections have their next turn.
static constexpr int MostAtOnce = 500;
static constexpr int LargestBuffer = 64 << 10;  // bytes

// Opens the port for a moment. 0 when that goes well, else the error's number.
static int TryOut(const addrinfo& place) {
    const int door = socket(place.ai_family, place.ai_socktype | SOCK_CLOEXEC, place.ai_protocol);
    if (door < 0) return errno;
    // Without this option, the port would seem taken while old connections to it are still ending. Door::Listen sets
    // it, too.
    const int yes = 1;
    setsockopt(door, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const int failure = bind(door, place.ai_addr, place.ai_addrlen) == 0 ? 0 : errno;
    close(door);
    return failure;
}

std::string DoorTrouble(const std::string& address, int port) {
    const std::string name = "Port " + std::to_string(port);
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV | AI_PASSIVE;
    wanted.ai_socktype = SOCK_STREAM;
    asio::error_code notParsed;
    asio::ip::make_address(address, notParsed);  // refuses short forms such as "127.1", as the servers do
    if (notParsed || getaddrinfo(address.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
        return address + " is no address to listen at: 0.0.0.0 stands for all that this machine has.";
    const int failure = TryOut(*found);
    freeaddrinfo(found);
    switch (failure) {
        case 0:
            return "";
        case EADDRINUSE:
            return name + " is taken: another program on this machine listens there.";
        case EADDRNOTAVAIL:
            return address + " is not an address of this machine.";
        case EACCES:
            return name + " is only for the system's administrator; those from 1024 on are for everybody.";
        default:
            return name + " can't be used: " + std::generic_category().message(failure);
    }
}

void HangUp(tcp::socket& socket) {
    asio::error_code ignored;
    int onTheWay = 0;  // bytes that were sent, but haven't arrived at the other end
    ioctl(socket.native_handle(), SIOCOUTQ, &onTheWay);
    // After the close, the system would go on sending them for minutes. With a linger time of 0 it drops them.
    if (onTheWay > 0) socket.set_option(asio::socket_base::linger(true, 0), ignored);
    socket.close(ignored);
}

bool Door::Listen(const tcp::endpoint& place) {
    asio::error_code failure;
    _acceptor = tcp::acceptor(_acceptor.get_executor());  // a new one, since an earlier try may have left it open
    _acceptor.open(place.protocol(), failure);
    _acceptor.set_option(tcp::acceptor::reuse_address(true), failure);
    // Without these bounds, the system holds some megabytes for a connection whose other end doesn't read.
    _acceptor.set_option(asio::socket_base::send_buffer_size(LargestBuffer), failure);
    _acceptor.set_option(asio::socket_base::receive_buffer_size(LargestBuffer), failure);
    if (_acceptor.bind(place, failure)) return false;
    return !_acceptor.listen(MostInQueue, failure);
}

bool Door::TakeOver(int listening) {
    asio::error_code failure;
    return !_acceptor.assign(tcp::v4(), listening, failure);
}

void Door::Open(std::function<void(tcp::socket)> onGuest, std::function<void()> onFull) {
    _onGuest = std::move(onGuest);
    _onFull = std::move(onFull);
    _acceptor.non_blocking(true);
    Accept();
}

bool Door::MayEnter(const asio::ip::address& address) {
    const auto now = std::chrono::steady_clock::now();
    if (now - _secondBegan > std::chrono::seconds(1)) {
        _secondBegan = now;
        _knocks.clear();
    }
    const std::string home = HomeOf(address);  // the address that all devices at one home share
    return ++_knocks[home] <= MostOfHome;
}

asio::error_code Door::TakeIn() {
    tcp::endpoint from;
    auto size = static_cast<socklen_t>(from.capacity());
    const int guest = accept4(_acceptor.native_handle(), from.data(), &size, SOCK_CLOEXEC);
    if (guest < 0) {
        const bool hasLeft = errno == ECONNABORTED;  // while he waited in the queue; the next one may still be there
        return hasLeft ? asio::error_code() : asio::error_code(errno, asio::system_category());
    }
    if (!MayEnter(from.address())) {
        close(guest);
        return {};
    }
    asio::error_code failure;
    tcp::socket socket(_acceptor.get_executor());
    socket.assign(from.protocol(), guest, failure);
    if (failure)
        close(guest);
    else
        _onGuest(std::move(socket));
    return failure;
}

void Door::Accept() {
    _acceptor.async_wait(tcp::acceptor::wait_read, [this](asio::error_code failure) {
        if (failure == asio::error::operation_aborted) return;  // the server ends
        for (int i = 0; i < MostAtOnce && !failure; ++i) failure = TakeIn();
        const bool isQueueEmpty = failure == asio::error::would_block;
        if (!failure || isQueueEmpty) return Accept();
        if (failure == asio::error::no_descriptors) _onFull();
        _pause.expires_after(std::chrono::milliseconds(100));
        _pause.async_wait([this](asio::error_code ended) {
            if (!ended) Accept();
        });
    });
}

}  // namespace server
