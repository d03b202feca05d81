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

// New connections accepted in one go, before open ones are served. One at a time, the queue would fill and refuse
// people.
static constexpr int MostAtOnce = 500;
static constexpr int MostInQueue = 4096;        // connections that may wait until they are accepted
static constexpr int LargestBuffer = 64 << 10;  // bytes

std::string DoorTrouble(const std::string& address, int port) {
    const std::string name = "Port " + std::to_string(port);
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV | AI_PASSIVE;
    wanted.ai_socktype = SOCK_STREAM;
    asio::error_code unread;  // the servers refuse short forms such as "127.1"
    asio::ip::make_address(address, unread);
    if (unread || getaddrinfo(address.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
        return address + " is no address to listen at: 0.0.0.0 stands for all that this machine has.";
    const int door = socket(found->ai_family, found->ai_socktype | SOCK_CLOEXEC, found->ai_protocol);
    const int yes = 1;  // as Door::Listen does: connections that are just ending don't count
    setsockopt(door, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    const int failure = bind(door, found->ai_addr, found->ai_addrlen) == 0 ? 0 : errno;
    freeaddrinfo(found);
    close(door);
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
    // Bytes that the other end hasn't taken yet are dropped: the system would keep them for minutes.
    int untaken = 0;
    if (ioctl(socket.native_handle(), SIOCOUTQ, &untaken) == 0 && untaken > 0)
        socket.set_option(asio::socket_base::linger(true, 0), ignored);
    socket.close(ignored);
}

bool Door::Listen(const tcp::endpoint& place) {
    asio::error_code failure;
    _acceptor = tcp::acceptor(_acceptor.get_executor());  // a new one, since an earlier try may have left it open
    _acceptor.open(place.protocol(), failure);
    _acceptor.set_option(tcp::acceptor::reuse_address(true), failure);
    // Bounds the memory that the system holds for each connection: otherwise it is some megabytes where one end doesn't
    // read.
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
    if (now - _second > std::chrono::seconds(1)) {
        _second = now;
        _knocks.clear();
    }
    return ++_knocks[HomeOf(address)] <= MostOfHome;
}

bool Door::TakeIn(asio::error_code& failure) {
    tcp::endpoint from;
    auto size = static_cast<socklen_t>(from.capacity());
    const int guest = accept4(_acceptor.native_handle(), from.data(), &size, SOCK_CLOEXEC);
    if (guest < 0) {
        if (errno == ECONNABORTED) return true;  // the client has left already
        failure.assign(errno, asio::system_category());
        return false;
    }
    tcp::socket socket(_acceptor.get_executor());
    if (!MayEnter(from.address()) || socket.assign(from.protocol(), guest, failure))
        close(guest);
    else
        _onGuest(std::move(socket));
    return !failure;
}

void Door::Accept() {
    _acceptor.async_wait(tcp::acceptor::wait_read, [this](asio::error_code failure) {
        if (failure == asio::error::operation_aborted) return;
        for (int i = 0; i < MostAtOnce && TakeIn(failure); ++i) {
        }
        if (!failure || failure == asio::error::would_block) return Accept();
        if (failure == asio::error::no_descriptors) _onFull();
        _pause.expires_after(std::chrono::milliseconds(100));
        _pause.async_wait([this](asio::error_code ended) {
            if (!ended) Accept();
        });
    });
}

}  // namespace server
