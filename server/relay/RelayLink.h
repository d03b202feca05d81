#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "protocol/relay/Asio.h"
#include "protocol/relay/PacketStream.h"
#include "server/relay/RelayRole.h"

namespace server {

// A player's connection. Whoever sends too much, reads too slowly or falls silent loses it, and nobody else notices.
class RelayLink : public RelayGuest, public std::enable_shared_from_this<RelayLink> {
public:
    // Who drives five bots too sends some 7 KB a second, and all at once what a link has held back for ten.
    static constexpr double MostBytesPerSecond = 24 << 10, LargestBurst = 128 << 10;
    static constexpr double PriceOfFault = 1000;      // beside its length
    static constexpr double PriceOfAnswer = 1.0 / 8;  // a byte: who joins a full room hears much
    static constexpr std::size_t MostWaiting = 1 << 20;
    // Bytes that wait to be read or to be ended, from one address and in all. When it is more, the heaviest link
    // closes.
    static constexpr std::size_t MostOfHome = 4 << 20, MostInAll = 32 << 20;
    static constexpr double TimeToTell = 8e-6, TimeOfByte = 3e-9;  // seconds that a packet takes on its way out
    static inline std::atomic<double> LongestIdling = 15;          // seconds, connected but in no room and no queue

    // `onPending` runs when the first bytes wait for a Flush.
    RelayLink(asio::ip::tcp::socket socket, RelayRole& role, std::function<void(RelayLink&)> onPending);

    void Start() { Read(); }
    void Send(std::string_view framed) override;
    void Flush();
    void Close();
    bool IsClosed() const { return !_socket.is_open(); }
    // Nobody needs it; asked once a second.
    bool IsForgotten();

private:
    void Read();
    void Receive(std::string_view bytes);
    void GoOn();
    // Others must have their turn first.
    bool MustWait() const;
    void Pay(double price);
    // Finds out what it holds. This may cost any link its place.
    void Weigh();
    // It closes later: somebody may be telling it something now.
    void Lose();

    asio::ip::tcp::socket _socket;
    asio::steady_timer _rest;
    RelayRole& _role;
    RelayHome* _home;
    std::function<void(RelayLink&)> _onPending;
    vexa::PacketStream _received;
    std::string _writing;      // may have left in part
    std::size_t _written = 0;  // of it
    std::string _waiting;      // whole packets
    std::size_t _told = 0;     // bytes, since ever
    std::size_t _nextTidying = 32 << 10;
    std::size_t _held = 0;  // as its home counts it
    bool _isPending = false, _isBlocked = false, _isLost = false;
    double _budget = LargestBurst;
    double _heard = RelayRole::Clock(), _lastIn = _heard;
};

}  // namespace server
