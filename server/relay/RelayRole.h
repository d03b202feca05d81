#pragma once

#include <cstdint>
#include <filesystem>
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
    // By the time `now`, the player has told all that happened before the returned moment. So what he tells at `now`
    // has happened since then.
    double HeardUntil(double now) const;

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
    std::string Address;  // his address on the net; all players in one home share it
    NewsAge News;

    RelayRoom* Room = nullptr;
    bool IsIn = false;  // in a room or a queue
    // True when the other members of his room are told that he is there. False in an open chat to which too many
    // players come from his address.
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
    // The data of a room or a member is a JSON object. These are the limits for each such object.
    //
    // MostData is for the length of its text, in bytes. A player who joins a room gets the data of the room and of six
    // drivers in one packet, and his game closes the link when that packet is too long.
    static constexpr std::size_t MostData = 24 << 10;
    static constexpr std::size_t MostValues = 1000;  // each takes many times the memory of its text
    static constexpr std::size_t MostNames = 200;    // fields of a single object, also of one inside another
    static constexpr int MostLevels = 16;            // of objects within objects

    // The records of a game server that asks for a password. Only its players may come, known by their ids, which
    // nobody learns without that password. Empty: everybody may come. Set before the relay starts.
    static inline std::filesystem::path PlayersFile;

    virtual ~RelayRole() = default;

    void GiveId(RelayGuest& guest) { guest.Id = ++_lastId; }
    // Throws when the packet isn't as it should be; nothing has changed then.
    void Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet);
    // Each guest may send only a limited number of bytes a second. Some packets are much work although they are short,
    // so they count as longer than they are. Returns how many bytes are added to the packet's length.
    virtual double SurchargeOf(const vexa::PacketStream::Packet& packet) const;
    // A guest who has little to tell may send fewer bytes than the others. This is his part of the usual limit, 0..1.
    virtual double ShareOf(const RelayGuest&) const { return 1; }
    // Seconds after which a link that says nothing counts as broken.
    virtual double LongestSilence(const RelayGuest&) const { return 30; }
    virtual void Leave(RelayGuest& guest) = 0;
    // Called once a second at least: some decisions wait for time to pass.
    virtual void Tick() = 0;

    double SendingSeconds = 0;  // estimated time of work for all packets that were sent to the guests
    std::size_t BytesSent = 0;  // the length of all these packets
    // What the guests of each address cost the relay.
    std::shared_ptr<RelayHomes> Homes = std::make_shared<RelayHomes>();

    // Logs what a guest did wrong. After a complaint is logged, further ones are only counted for some seconds. The
    // next complaint in the log tells how many these were.
    void Complain(const std::string& text);
    static inline double BetweenComplaints = 5;  // seconds from one logged complaint to the next, at least

    // The time on the relay's clock, in seconds. The relay tells it to the games when it answers their pings.
    static double Clock() { return vexa::SteadyTime(); }

protected:
    virtual void Command(RelayGuest& guest, const engine::Json& command) = 0;
    // Passes a packet on to the other players.
    virtual void Forward(RelayGuest&, const vexa::PacketStream::Packet&) {}

    // Throws when the data has more levels or more values than any game needs. Each change to the data looks through
    // all of it, so too much data would keep the relay busy.
    static void CheckShape(const engine::Json& data);
    static std::size_t MemoryOf(const engine::Json& data);
    // Returns the data as it is after the change `delta`. Throws when the result is no JSON object, or is too large.
    static engine::Json Changed(const engine::Json& data, const engine::Json& delta);

    std::uint32_t _lastId = 0;

private:
    std::optional<double> _complained;  // when a complaint was last logged
    std::size_t _untold = 0;            // complaints since then, which weren't logged
};

}  // namespace server
