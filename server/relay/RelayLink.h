#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "protocol/relay/Asio.h"
#include "protocol/relay/PacketStream.h"
#include "server/relay/RelayRole.h"

namespace server {

// A player's connection. It closes when he sends too much, reads too slowly or falls silent, and disturbs nobody else.
class RelayLink : public RelayGuest, public std::enable_shared_from_this<RelayLink> {
public:
    // Each player has a budget of bytes to send. It grows by so many a second, up to the largest burst. A game that
    // drives five bots beside its own car sends some 7 KB a second. After a link has stalled for ten seconds, all of
    // that comes at once.
    static constexpr double MostBytesPerSecond = 24 << 10, LargestBurst = 128 << 10;
    static constexpr double PriceOfFault = 1000;         // of the budget, for a faulty packet, beside its length
    static constexpr double PriceOfAnswer = 1.0 / 8;     // of the budget, for each byte that he is sent in answer
    static constexpr std::size_t MostWaiting = 1 << 20;  // bytes that wait for one player
    // Bytes that the links of one address, and all links together, may keep waiting. Beyond that the heaviest link
    // closes.
    static constexpr std::size_t MostOfHome = 4 << 20, MostInAll = 32 << 20;
    static constexpr double TimeToTell = 8e-6, TimeOfByte = 3e-9;  // seconds of work for a packet sent, and each byte
    static inline std::atomic<double> LongestIdling = 15;          // seconds, connected but in no room and no queue

    // `onPending` runs when the first bytes wait for a Flush.
    RelayLink(asio::ip::tcp::socket socket, RelayRole& role, std::function<void(RelayLink&)> onPending);

    void Start() { Read(); }
    void Send(std::string_view framed) override;  // at the next Flush
    void Flush();
    void Close();
    bool IsClosed() const { return !_socket.is_open(); }
    // Called once a second: closes the link when the player was silent, or in no room and no queue, for too long.
    void CloseIfForgotten();

private:
    void Read();
    void Receive(std::string_view bytes);
    // Waits for the player's next packets. While his address must wait, packets that have come already are left for
    // later, too.
    void ReadWhenAllowed();
    // True while the player's address has used up its share of the thread's time, or of the bytes that may be sent to
    // it.
    bool MustWait() const;
    // Throws when the player sends more bytes than he may.
    void TakeFromBudget(double bytes);
    // Counts the bytes that this link keeps. When all keep too many, the heaviest links close, maybe this one.
    void CountPacketBytes();
    // Closes the link at the next Flush. A room may be in the middle of telling its members something, so the link
    // can't close at once.
    void CloseAtFlush();

    asio::ip::tcp::socket _socket;
    asio::steady_timer _pause;
    RelayRole& _role;
    RelayHome* _home;  // what is known of the player's address
    std::function<void(RelayLink&)> _onPending;
    vexa::PacketStream _received;
    std::string _writing;                 // leaving now
    std::size_t _written = 0;             // bytes of `_writing` that have left
    std::string _waiting;                 // whole packets that leave next
    std::size_t _bytesSent = 0;           // bytes sent since the link was opened
    std::size_t _nextTidying = 32 << 10;  // bytes waiting, from which on outdated positions of cars are dropped
    std::size_t _packetBytes = 0;         // bytes that this link keeps, as CountPacketBytes last found them
    bool _isPending = false;              // `_onPending` has run since the last Flush
    bool _isBlocked = false;              // the socket takes no more bytes now
    bool _closesAtFlush = false;
    double _budget = LargestBurst;       // bytes that the player may send now
    double _heard = RelayRole::Clock();  // when the player last sent something
    double _lastIn = _heard;             // when the player was last in a room or a queue
};

}  // namespace server
