#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/text/Json.h"
#include "server/Brake.h"
#include "server/Roads.h"
#include "server/relay/RelayRole.h"

namespace server {

struct RelayTicket;

// A member whose car the master's device drives.
struct RelayBot {
    std::uint32_t Id = 0;
    engine::Json ClientData;
};

// How a race goes, as the relay has seen it. Moments are seconds of the relay's clock. A car "has come in" when it has
// finished.
struct RelayCourse {
    double Begun = 0;                                             // when its drivers were sent to the track
    std::optional<double> Green = {};                             // when the lights turn green
    std::unordered_map<std::uint32_t, Roads::Drive> Drives = {};  // of each car
    std::map<std::uint32_t, double> Times = {};  // seconds of cars that have come in; they may have left since
    std::optional<double> FirstFinish = {};      // when the first car came in
    double Moved = 0;                            // when a car last passed a mark of the road; see Roads
    double BotsMoved = 0;                        // when a bot last passed one
    std::uint32_t BotsLeftBy = 0;      // id of the master who was replaced last; he may still send old news of the bots
    double BotsTime = 0;               // seconds in which a good bot drives this race; 0 where bots never race
    std::set<std::string> Homes = {};  // the addresses of the players who have come in
    // How many cars of this race have come in that mayn't be faster than a good bot (RelayRace::TakeTime). These are
    // the bots, and all players but the first one from each address.
    std::size_t Bounded = 0;
};

// The members of a room see the same data and hear each other.
struct RelayRoom {
    std::string Name;                  // that of a match also says who may come in: see RelayTicket
    std::vector<RelayGuest*> Members;  // by the time of their joining
    std::uint32_t Master = 0;          // id of the member that may write the data
    engine::Json Data = engine::Json::Object();
    double Opened = 0;                             // seconds of the relay's clock
    std::string Home = {};                         // the master's address: the room and its bytes count for it
    std::size_t Held = 0;                          // bytes that the data of the room and its bots takes
    std::optional<double> PlacesGivenAt = {};      // when the places on the grid were given out
    std::optional<double> FriendsReadySince = {};  // since when enough friends for a race are ready
    // Players, each with his account and his address. `SentAway` holds the members that were sent away, and `Stayed`
    // the members that were in the room at that time. A member who was sent away could come back with another account.
    // So from his address, only players in `Stayed` may still join.
    std::set<std::pair<std::string, std::string>> SentAway = {}, Stayed = {};
    std::vector<RelayBot> Bots = {};
    RelayCourse Course = {};
    struct Line {
        std::string Address, Writer, Text;  // Address is the writer's
        double Said = 0;                    // when he wrote it, in seconds of the relay's clock
    };
    std::deque<Line> Log = {};  // the last lines, if "keep_offline_log" in `Data` asks for them
    // All members hear of each player who joins. In the chat of a friends' race, they also hear each line. Of both
    // together, at most MostHeard may come from one address within 30 seconds.
    static constexpr std::size_t MostHeard = 60;
    Brake Heard{MostHeard, 30};
    // A chat that is open to everybody has limits of its own. From one address, it passes on MostSaid lines within 15
    // seconds, and announces MostAnnounced players who join within a minute. So there is time to read a line before it
    // leaves the screen.
    static constexpr std::size_t MostSaid = 8, MostAnnounced = 10;
    Brake Said{MostSaid, 15}, Announced{MostAnnounced, 60};

    bool IsRacing() const;
};

// Players meet in rooms, which share nothing with each other.
class RelayRooms : public RelayRole {
public:
    // On a developer's relay, a player can end a race early by pressing a key.
    explicit RelayRooms(bool isDevelopers = false) : _isDevelopers(isDevelopers) {}

    static constexpr std::size_t LongestName = 128;
    static constexpr std::size_t MostMembers = 1000;
    // The names below call an address a home, since people at home share one.
    static constexpr std::size_t MostRooms = 4000, MostRoomsOfHome = 600;
    // Rooms that friends from one address may name at the same time. So enough names are left for others.
    static constexpr std::size_t MostNamesOfHome = 30;
    // Names of friends' rooms that guests from one address may ask for in ten minutes. So nobody finds a room by
    // guessing.
    static constexpr std::size_t MostNamesTried = 200;
    static constexpr std::size_t MostHeldByHome = 16 << 20;  // bytes: enough for some hundred players

    RelayRooms* Talks = nullptr;                          // the chats; set by RelayServer
    static inline const std::string ChatSuffix = "chat";  // a room's chat is named like the room, with this behind

    double ShareOf(const RelayGuest& guest) const override;
    double LongestSilence(const RelayGuest& guest) const override;
    void Leave(RelayGuest& guest) override;
    void Tick() override;
    // A player may have several links to the relay, such as one for the race and one for the chat. Each of them is a
    // RelayGuest. This takes any of them, and returns the one that is in the room `name`; null when he isn't there.
    const RelayGuest* FindMember(const std::string& name, const RelayGuest& guest) const;
    // The number of that room's members that came from the address and take part in its race.
    std::size_t CountFrom(const std::string& name, const std::string& address) const;

protected:
    // True for rooms of a match or of friends: they are in no list, and their names are their keys.
    static bool IsPrivate(const std::string& room) { return room.find('/') != std::string::npos; }
    // The room of that name; null when nobody is there.
    RelayRoom* Find(const std::string& name) const;
    // The data of a new room: what its first member wants, as far as he may choose.
    virtual engine::Json AllowedRoomData(const std::string& room, engine::Json wanted) const;
    // The part that is kept of what a member tells of himself.
    virtual engine::Json AllowedMemberData(engine::Json told) const { return told; }
    // Whether this room is open to this guest. Each room is open to everybody, except in RelayChats: there, the chat of
    // a friends' race is open only to these friends.
    virtual bool IsOpenTo(const std::string&, const RelayGuest&) const { return true; }
    // Called when the guest joins or writes a line, since all members hear of that. Counts it for his address
    // (`RelayRoom::Heard`). False, and not counted, when the members have heard too much from his address.
    static bool CountHeard(RelayRoom& room, const RelayGuest& guest);
    // Called when the guest joins. True when the other members are to be told that he comes, and later that he leaves.
    // RelayChats overrides this: an open chat announces only some of the players who join from one address.
    virtual bool CountAnnouncement(RelayRoom&, const RelayGuest&) const { return true; }
    void Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) override;
    void Command(RelayGuest& guest, const engine::Json& command) override;

private:
    std::size_t CountRoomsOf(const std::string& home) const;
    std::size_t CountNamedRoomsOf(const std::string& home) const;  // without those of matches
    // True when some data of this address may change its size from `before` to `after` bytes.
    bool MayHold(const std::string& home, std::size_t before, std::size_t after) const;
    // `held` is the number of bytes that a guest or a room takes. This sets it to `bytes`, and changes the sum of the
    // address by the difference.
    void SetHeld(const std::string& home, std::size_t& held, std::size_t bytes);
    // From now on, the room counts for this address, with the `bytes` that it takes. Until now it must have counted for
    // no address.
    void CountFor(const std::string& home, RelayRoom& room, std::size_t bytes);
    // From now on, the room and its bytes count for no address.
    void CountForNobody(RelayRoom& room);
    void SetData(RelayRoom& room, engine::Json data);
    // Makes the member the room's master. From now on, the room counts for his address.
    void MakeMaster(RelayRoom& room, const RelayGuest& member);

    void Join(RelayGuest& guest, const engine::Json& command);
    // These read the command by which a guest asks for a room. The first returns what he tells of himself, and the
    // second the data that the room gets if he opens it. Both throw when the data isn't as it should be.
    engine::Json NewMemberData(const engine::Json& command) const;
    engine::Json NewRoomData(const std::string& room, const engine::Json& command) const;
    // False when the guest has no key to the room, or has tried too many names. Counts the name that he tries.
    bool TryTicket(const RelayTicket& ticket, const RelayGuest& guest);
    // Closes the guest's old link to the room if it keeps him out.
    void CloseLostLink(const std::string& name, const RelayGuest& guest);
    // Why a guest may not come into a room, or open one: the refusal that he is told. Null when he may. Then
    // WhyNotInto has counted him as one more newcomer from his address (`RelayRoom::Heard`).
    static const char* WhyNotInto(RelayRoom& room, const RelayTicket& ticket, const RelayGuest& guest);
    const char* WhyNotOpen(const std::string& name, const std::string& home) const;
    RelayRoom& Open(const std::string& name, const RelayGuest& master, engine::Json data);

    void SendAway(RelayGuest& member, const char* reason);
    void Kick(RelayGuest& guest, std::uint32_t id);
    // `chat` is the chat of `room`. Sends everybody away from the chat who isn't a member of the room, or who may not
    // come back to it.
    void KeepOnlyMembers(const std::string& chat, const RelayRoom& room);

    // Takes what a guest tells of himself, or of a bot if he is the master.
    void ChangeMember(RelayGuest& guest, const engine::Json& command);
    struct MemberChange {
        engine::Json Data;  // the member's data with the change
        engine::Json News;  // the change that the others are told
        // Puts the field's value from Data into News, in place of what the member has sent.
        void Correct(const char* field);
    };
    // The guest has sent `delta`, a change of his own data or of a bot's. `id` is his id or the bot's, and `data` is
    // its data until now. Corrects a name that another member has, and a finishing time that is too short. Throws when
    // the change isn't as it should be.
    MemberChange CheckedChange(RelayGuest& guest, std::uint32_t id, const engine::Json& data,
                               const engine::Json& delta);
    void ChangeRoom(RelayGuest& guest, const engine::Json& delta);

    // Does what the relay decides in a room: adds bots, changes the master, and takes the race a step further.
    void Referee(RelayRoom& room);
    // Calls Referee from time to time, without a packet from a guest. What Referee sends then counts for the master's
    // address.
    void RefereeUnasked(RelayRoom& room);
    void AddBot(RelayRoom& room);
    void ListRooms(RelayGuest& guest) const;

    std::unordered_map<std::string, std::unique_ptr<RelayRoom>> _rooms;
    std::size_t _players = 0;  // in all rooms
    struct Home {
        std::size_t Rooms = 0;  // the number of rooms whose master is from there
        std::size_t Held = 0;   // bytes that these rooms and the players from there take
    };
    std::unordered_map<std::string, Home> _homes;  // by address
    Brake _named{MostNamesTried, 600};             // the names of friends' rooms that guests from an address ask for
    const bool _isDevelopers;
};

}  // namespace server
