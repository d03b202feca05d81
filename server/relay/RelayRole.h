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

// A racing game sends something ten times a second. When its link stalls, nothing comes for a while, and then all that
// was held back comes at once. So what a player tells may have happened some time ago. This class knows how long ago.
class NewsAge {
public:
    static constexpr double Usual = 1;    // seconds: news is no older than this when the link works
    static constexpr double Longest = 6;  // seconds: news never counts as older, however long the link has stalled

    // Called with each packet that comes from the player.
    void Hear(double now);
    // What the player tells now can't have happened before this moment: he would have told it sooner.
    double Oldest(double now) const;

private:
    static constexpr double ShortestSilence = 0.5;  // seconds; after a shorter pause, the link has not stalled
    static constexpr double LongestWay = 0.3;       // seconds that a packet takes when the link works

    // Moments on the relay's clock.
    double _heard = 0;                         // when the last packet came; 0 before the first
    double _silentFrom = 0, _silentUntil = 0;  // the last time that the link stalled
};

// A player who is connected to a port of the relay.
class RelayGuest {
public:
    std::uint32_t Id = 0;
    std::string Account;  // as he says: nobody has checked it
    std::string Address;  // from where he comes; people at home share one
    NewsAge News;

    RelayRoom* Room = nullptr;
    bool IsIn = false;  // in a room or a queue
    // The others in his room know that he is there. False when too many come to an open chat from his address.
    bool IsAnnounced = true;
    std::string Key;  // opens the room to which the search for a race has sent him; else empty
    engine::Json ClientData = engine::Json::Object();  // what he tells the others of himself
    std::size_t Held = 0;                              // bytes of memory that ClientData takes

    virtual ~RelayGuest() = default;
    const std::string& Name() const { return ClientData.At("User.PublicUsername").AsString(); }
    virtual void Send(std::string_view framed) = 0;
    void SendCommand(const engine::Json& command);
};

// A relay has a port for races, one for the search for people to race with, and one for chats. This is what a port does
// with the packets of its guests.
class RelayRole {
public:
    // The data of a room or a member is a JSON object. It may hold no more than this. MostData counts the bytes of its
    // text: a newcomer gets the data of the room and of six drivers in one packet, and his game closes the link when
    // that is too long.
    static constexpr std::size_t MostData = 24 << 10;
    static constexpr std::size_t MostValues = 1000;  // each takes many times the memory of its text
    static constexpr std::size_t MostNames = 200;    // in one object
    static constexpr int MostLevels = 16;            // of objects within objects

    virtual ~RelayRole() = default;

    void GiveId(RelayGuest& guest) { guest.Id = ++_lastId; }
    // Throws when the packet isn't as it should be; nothing has changed then.
    void Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet);
    // Each guest may send only so many bytes a second. This is how many a packet costs beyond its own: a short one can
    // be much work, too.
    virtual double PriceOf(const vexa::PacketStream::Packet& packet) const;
    // The part of the bytes allowed in a second that this guest needs, 0..1.
    virtual double ShareOf(const RelayGuest&) const { return 1; }
    // Seconds after which a link that says nothing counts as broken.
    virtual double LongestSilence(const RelayGuest&) const { return 30; }
    virtual void Leave(RelayGuest& guest) = 0;
    // Called once a second at least: some decisions wait for time to pass.
    virtual void Tick() = 0;

    double SendingSeconds = 0;  // seconds of work for all that was ever sent to its guests
    std::size_t BytesSent = 0;  // bytes that were ever sent to its guests
    // What the guests of each address cost the relay.
    std::shared_ptr<RelayHomes> Homes = std::make_shared<RelayHomes>();

    // Logs what a guest did wrong, but no more than one complaint in so many seconds. Those between are counted, and
    // the next one that is logged tells their number.
    void Complain(const std::string& text);
    static inline double BetweenComplaints = 5;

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
