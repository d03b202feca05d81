#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Json.h"
#include "protocol/relay/PacketStream.h"

namespace server {

struct RelayRoom;

// A connected player, as the rooms see him.
class RelayGuest {
public:
    std::uint32_t Id = 0;
    RelayRoom* Room = nullptr;
    engine::Json ClientData = engine::Json::Object();  // what he tells the others of himself

    virtual ~RelayGuest() = default;
    virtual void Send(std::string_view framed) = 0;
};

// A member whose car the master's device drives.
struct RelayBot {
    std::uint32_t Id = 0;
    engine::Json ClientData;
};

// The members of a room see the same data and hear each other.
struct RelayRoom {
    std::string Name;
    std::vector<RelayGuest*> Members;  // by the time of their joining
    std::uint32_t Master = 0;          // who may write the data
    engine::Json Data = engine::Json::Object();
    double Opened = 0;  // seconds of the relay's clock
    std::vector<RelayBot> Bots = {};
    std::optional<double> FirstFinish = {};
    std::vector<std::pair<double, std::uint32_t>> Gone = {};  // times and ids of finishers who have left

    bool IsRacing() const;
};

// What a relay does with the packets of its guests. Rooms share nothing with each other.
class RelayRooms {
public:
    static constexpr std::size_t LongestName = 128;
    static constexpr std::size_t MostData = 64 << 10;  // of a room or a member, as text
    static constexpr std::size_t MostMembers = 1000;

    void Add(RelayGuest& guest) { guest.Id = ++_lastId; }
    // Throws what the readers throw when a packet isn't as it should be; nothing has changed then.
    void Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet);
    void Leave(RelayGuest& guest);
    // Once a second: some decisions wait for time to pass.
    void Tick();

    // Seconds, as the answers to pings tell them.
    static double Clock();

private:
    void Command(RelayGuest& guest, const engine::Json& command);
    void Join(RelayGuest& guest, const engine::Json& command);
    void ChangeMember(RelayGuest& guest, const engine::Json& command);
    void ChangeRoom(RelayGuest& guest, const engine::Json& delta);
    void Kick(RelayGuest& guest, std::uint32_t id);
    void ListRooms(RelayGuest& guest) const;
    void Referee(RelayRoom& room);

    std::unordered_map<std::string, std::unique_ptr<RelayRoom>> _rooms;
    std::uint32_t _lastId = 0;
    std::size_t _players = 0;  // in all rooms
};

}  // namespace server
