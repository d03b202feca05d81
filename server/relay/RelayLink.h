#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "protocol/relay/Asio.h"
#include "protocol/relay/PacketStream.h"
#include "server/relay/RelayRole.h"

namespace server {

// A player's connection to a port of the relay; the port's `RelayRole` handles his packets. The link closes when he
// sends too much, reads too slowly or falls silent, and disturbs nobody else. All links from his address share a
// `RelayHome`, which counts what they cost the relay.
class RelayLink : public RelayGuest, public std::enable_shared_from_this<RelayLink> {
public:
    // Each player has a budget of bytes that he may send. It grows by MostBytesPerSecond, up to LargestBurst. A game
    // that drives five bots beside its own car sends some 7 KB a second. When its link has stalled for ten seconds,
    // some 70 KB come at once.
    static constexpr double MostBytesPerSecond = 24 << 10, LargestBurst = 128 << 10;
    // Each packet from the player takes at least its length from the budget. A faulty packet takes PriceOfFault more.
    // Each byte that the player is sent in answer takes PriceOfAnswer.
    static constexpr double PriceOfFault = 1000, PriceOfAnswer = 1.0 / 8;  // bytes

    static constexpr std::size_t MostWaiting = 1 << 20;  // bytes that may wait for one player
    // The relay keeps packets that it hasn't sent yet, and packets that haven't come completely. These are the most
    // bytes that it keeps for all links of one address, and for all links together. When one address has too many, its
    // link with the most bytes closes. When all links together have too many, the address with the most bytes loses a
    // link in the same way.
    static constexpr std::size_t MostOfHome = 4 << 20, MostInAll = 32 << 20;

    // Sending a packet counts as TimeOfPacket seconds of work, and TimeOfByte more for each of its bytes. These are
    // estimates: packets leave later, several at once, so nobody can measure the work for a single packet.
    static constexpr double TimeOfPacket = 8e-6, TimeOfByte = 3e-9;

    // Seconds that a player may stay connected while he is in no room and no queue. Not constant: a test shortens them.
    static inline std::atomic<double> LongestIdling = 15;

    // `onPending` runs when the first bytes wait for a Flush.
    RelayLink(asio::ip::tcp::socket socket, RelayRole& role, std::function<void(RelayLink&)> onPending);

    void Start() { Read(); }
    // Sends a packet at the next Flush. `framed` is the packet in the form that PacketStream reads.
    void Send(std::string_view framed) override;
    void Flush();
    void Close();
    bool IsClosed() const { return !_socket.is_open(); }
    // Called once a second: closes the link when the player was silent, or in no room and no queue, for too long.
    void CloseIfForgotten();

private:
    // The work that the role had done by some moment. ChargeAddress charges for the difference between two moments.
    struct WorkDone {
        double Time = 0;            // on the relay's clock
        double SendingSeconds = 0;  // RelayRole::SendingSeconds
        std::size_t BytesSent = 0;  // RelayRole::BytesSent
    };

    // Waits for the player's next bytes and handles their packets. Then goes on with ReadWhenAllowed.
    void Read();
    // Calls Read as soon as MustWait is false. Until then, packets that have come already aren't handled either.
    void ReadWhenAllowed();
    // True while the player's address has used up its share of the relay's working time, or of the bytes that the relay
    // may send because of it.
    bool MustWait() const;
    void Receive(std::string_view bytes);
    void Handle(const vexa::PacketStream::Packet& packet);
    void RefillBudget(double now);
    // Throws when the player sends more bytes than he may.
    void TakeFromBudget(double bytes);
    // Charges the player's address for what the role has done since `before`. Returns what the role has done until now.
    WorkDone ChargeAddress(const WorkDone& before);

    // Counts the bytes that are kept for this link, and corrects the sums for its address and for all links. When a sum
    // has grown too high, the links with the most bytes close, maybe this one.
    void CountPacketBytes();
    void CloseHeaviestLinks();
    // Closes the link at the next Flush. A room may be in the middle of telling its members something, so the link
    // can't close at once.
    void CloseAtFlush();
    void AskForFlush();
    void WriteSome();

    asio::ip::tcp::socket _socket;
    asio::steady_timer _pause;  // runs while MustWait is true
    RelayRole& _role;
    RelayHome* _home;                    // shared by all links from the player's address
    double _heard = RelayRole::Clock();  // when the player last sent something
    double _lastIn = _heard;             // when the player was last in a room or a queue

    // What comes from the player.
    vexa::PacketStream _received;
    double _budget = LargestBurst;  // bytes that he may send now

    // What goes to the player.
    std::string _waiting;               // whole packets that leave next
    std::string _writing;               // leaving now
    std::size_t _written = 0;           // bytes of `_writing` that have left
    std::size_t _bytesSent = 0;         // bytes sent since the link was opened
    std::size_t _tidyAbove = 32 << 10;  // when `_waiting` is longer, outdated positions of cars are dropped from it
    std::function<void(RelayLink&)> _onPending;
    bool _isPending = false;  // `_onPending` has run since the last Flush
    bool _isBlocked = false;  // the socket takes no more bytes now
    bool _closesAtFlush = false;

    std::size_t _packetBytes = 0;  // bytes kept for both ways, as CountPacketBytes last found them
};

}  // namespace server
