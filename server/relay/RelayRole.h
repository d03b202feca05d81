#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/text/Json.h"
#include "protocol/relay/PacketStream.h"
#include "protocol/relay/SteadyTime.h"
#include "server/relay/RelayHomes.h"

namespace server {

struct RelayRoom;

// How old a player's news may be when it arrives: a link that stalls holds it back.
class NewsAge {
public:
    static constexpr double Usual = 1;    // seconds
    static constexpr double Longest = 6;  // seconds; after a silence, however long it was

    void Hear(double now);
    // The earliest moment that the player's news may be about: he would have told sooner of anything before it.
    double Oldest(double now) const;

private:
    static constexpr double ShortestSilence = 0.5;  // racing games send something ten times a second
    static constexpr double LongestWay = 0.3;       // seconds that news travel when the link doesn't stall

    double _heard = 0;                         // when the player's last packet came
    double _silentFrom = 0, _silentUntil = 0;  // the player's last silence
};

// A player who is connected to a port of the relay.
class RelayGuest {
public:
    std::uint32_t Id = 0;
    RelayRoom* Room = nullptr;
    std::string Account;   // as he says: nobody has checked it
    std::string Address;   // from where he comes; people at home share one
    std::string Key;       // key of his ticket, when matchmaking has sent him to his room
    std::size_t Held = 0;  // bytes that his data takes
    NewsAge News;
    bool IsIn = false;                                 // in a room or a queue
    bool IsAnnounced = true;                           // the others in his room know that he is there
    engine::Json ClientData = engine::Json::Object();  // what he tells the others of himself

    virtual ~RelayGuest() = default;
    const std::string& Name() const { return ClientData.At("User.PublicUsername").AsString(); }
    virtual void Send(std::string_view framed) = 0;
    void SendCommand(const engine::Json& command);
};

// What one port of a relay does with the packets of its guests.
class RelayRole {
public:
    // Bytes of a room's or a member's data, as text. A newcomer is told of the room and six drivers in one packet, and
    // his game closes the link when that is too long.
    static constexpr std::size_t MostData = 24 << 10;
    static constexpr std::size_t MostNames = 200;  // in one object of the data
    // In all the data: each value takes many times the memory of its text.
    static constexpr std::size_t MostValues = 1000;
    static constexpr int MostLevels = 16;  // of objects within objects

    virtual ~RelayRole() = default;

    void GiveId(RelayGuest& guest) { guest.Id = ++_lastId; }
    // Throws when the packet isn't as it should be; nothing has changed then.
    void Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet);
    // What a packet costs of the guest's budget beside its length, in bytes: reading a short one can be much work, too.
    virtual double PriceOf(const vexa::PacketStream::Packet& packet) const;
    // The part of `RelayLink::MostBytesPerSecond` that this guest needs.
    virtual double ShareOf(const RelayGuest&) const { return 1; }
    // Seconds after which a link that says nothing counts as broken.
    virtual double LongestSilence(const RelayGuest&) const { return 30; }
    virtual void Leave(RelayGuest& guest) = 0;
    // Called once a second at least: some decisions wait for time to pass.
    virtual void Tick() = 0;

    double SendingSeconds = 0;  // seconds of work for all that was ever sent to its guests
    std::size_t BytesSent = 0;  // bytes that were ever sent to its guests
    std::shared_ptr<RelayHomes> Homes = std::make_shared<RelayHomes>();

    // Logs what a guest did wrong. Soon after another complaint it is only counted, and the next one logged says how
    // many were.
    void Complain(const std::string& text);
    static inline double BetweenComplaints = 5;  // seconds

    // The relay's clock in seconds, as the answers to pings tell it.
    static double Clock() { return vexa::SteadyTime(); }

protected:
    virtual void Command(RelayGuest& guest, const engine::Json& command) = 0;
    // Passes a packet on to the other players.
    virtual void Forward(RelayGuest&, const vexa::PacketStream::Packet&) {}

    // Throws for a tree that is deeper or has more in it than anybody needs: each change looks through all of it.
    static void CheckShape(const engine::Json& data);
    static std::size_t MemoryOf(const engine::Json& data);
    // The data after a change. Throws when it isn't an object any more, or more than others should have to keep.
    static engine::Json Changed(const engine::Json& data, const engine::Json& delta);

    std::uint32_t _lastId = 0;

private:
    std::optional<double> _complained;  // when a complaint was last logged
    std::size_t _untold = 0;            // complaints since then, which weren't logged
};

}  // namespace server
