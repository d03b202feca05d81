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
    std::uint32_t BotsLeftBy = 0;  // id of the master who was replaced last; he may still send old news of the bots
    double BotsTime = 0;           // seconds in which a good bot drives this race; 0 where bots never race
    // The homes of the players who have come in. A home is an address: people at home share one.
    std::set<std::string> Homes = {};
    // The relay doesn't believe that a car was quicker than its least time, which is about the time of a good bot. The
    // first player from each home has no least time. This is the number of cars with one that have come in: the more
    // there are, the longer is the least time of the next.
    std::size_t CarsWithLeastTime = 0;
};

// The members of a room see the same data and hear each other.
struct RelayRoom {
    std::string Name;                  // for a match, it also says who may come in: see RelayTicket
    std::vector<RelayGuest*> Members;  // by the time of their joining
    std::uint32_t Master = 0;          // id of the member that may write the data
    engine::Json Data = engine::Json::Object();
    double Opened = 0;                             // seconds of the relay's clock
    std::string Home = {};                         // the master's home, for which the room and its bytes count
    std::size_t Held = 0;                          // bytes that the data of the room and its bots takes
    std::optional<double> PlacesGivenAt = {};      // when the places on the grid were given out
    std::optional<double> FriendsReadySince = {};  // since when enough friends for a race are ready
    // Each entry is a player's account and home. `SentAway` holds the members that the master has sent away, and
    // `Stayed` those that were in the room at that time. From a home in `SentAway`, only players in `Stayed` may join
    // again: anybody else could be the player who was sent away, with another account.
    std::set<std::pair<std::string, std::string>> SentAway = {}, Stayed = {};
    std::vector<RelayBot> Bots = {};
    RelayCourse Course = {};
    struct Line {
        std::string Address, Writer, Text;  // Address is the writer's
        double Said = 0;                    // when he wrote it, in seconds of the relay's clock
    };
    std::deque<Line> Log = {};  // the last lines, if "keep_offline_log" in `Data` asks for them
    // What the members hear from one home: at most so many things within so many seconds.
    static constexpr std::size_t MostHeard = 60, MostSaid = 8, MostAnnounced = 10;
    Brake Heard{MostHeard, 30};          // players who join, and lines in the chat of a friends' race
    Brake Said{MostSaid, 15};            // lines in a chat that is open to everybody
    Brake Announced{MostAnnounced, 60};  // players who join such an open chat

    bool IsRacing() const;
};

// Players meet in rooms, which share nothing with each other.
class RelayRooms : public RelayRole {
public:
    // On a developer's relay, a player can end a race early by pressing a key.
    explicit RelayRooms(bool isDevelopers = false) : _playersMayEndRaces(isDevelopers) {}

    static constexpr std::size_t LongestName = 128;
    static constexpr std::size_t MostMembers = 1000;
    static constexpr std::size_t MostRooms = 4000, MostRoomsOfHome = 600;
    // Rooms that friends from one home may name at the same time.
    static constexpr std::size_t MostNamesOfHome = 30;
    // Names of friends' rooms that one home may try in ten minutes. So nobody finds a room by guessing.
    static constexpr std::size_t MostNamesTried = 200;
    static constexpr std::size_t MostHeldByHome = 16 << 20;  // bytes: enough for some hundred players

    RelayRooms* Chats = nullptr;                          // the chats; set by RelayServer
    static inline const std::string ChatSuffix = "chat";  // a room's chat is named like the room, with this behind

    double ShareOf(const RelayGuest& guest) const override;  // of the bytes that a guest may send
    double LongestSilence(const RelayGuest& guest) const override;
    void Leave(RelayGuest& guest) override;
    void Tick() override;
    // A player has a link for the race and another for the chat, and each link is a RelayGuest. Returns the player's
    // link to the room `name`; null when he isn't there.
    const RelayGuest* FindMember(const std::string& name, const RelayGuest& guest) const;
    // The number of members from that address who take part in the room's race.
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
    // RelayChats overrides this: the chat of a friends' race is open only to these friends.
    virtual bool IsOpenTo(const std::string&, const RelayGuest&) const { return true; }
    // Counts in `RelayRoom::Heard` that the guest joins or writes a line. False when his home has reached the limit.
    static bool CountHeard(RelayRoom& room, const RelayGuest& guest);
    // Called when the guest joins. True when the other members are to be told that he comes, and later that he leaves.
    virtual bool CountAnnouncement(RelayRoom&, const RelayGuest&) const { return true; }
    void Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) override;
    void Command(RelayGuest& guest, const engine::Json& command) override;

private:
    std::size_t CountRoomsOf(const std::string& home) const;
    std::size_t CountRoomsOutsideMatches(const std::string& home) const;
    // True when some data of this home may change its size from `before` to `after` bytes.
    bool MayHold(const std::string& home, std::size_t before, std::size_t after) const;
    // Sets `held`, the bytes that a guest or a room takes, to `bytes`. Also corrects the sum of `home`.
    void SetHeld(const std::string& home, std::size_t& held, std::size_t bytes);
    // From now on, the room and the `bytes` that it takes count for this home. Until now it must count for nobody.
    void CountFor(const std::string& home, RelayRoom& room, std::size_t bytes);
    void CountForNobody(RelayRoom& room);
    void SetData(RelayRoom& room, engine::Json data);
    // Makes the member the room's master. From now on, the room counts for his home.
    void MakeMaster(RelayRoom& room, const RelayGuest& member);

    void Join(RelayGuest& guest, const engine::Json& command);
    // What a guest who asks for a room tells of himself. Throws when that isn't as it should be.
    engine::Json NewMemberData(const engine::Json& command) const;
    // The data that the room gets if the guest opens it. Throws when that isn't as it should be.
    engine::Json NewRoomData(const std::string& room, const engine::Json& command) const;
    // False when the guest has no key to the room, or has tried too many names. Counts the name that he tries.
    bool TryTicket(const RelayTicket& ticket, const RelayGuest& guest);
    // Closes the guest's old link to the room if it keeps him out.
    void CloseLostLink(const std::string& name, const RelayGuest& guest);
    // The refusal that a guest is told when he may not come into a room, or open one. Null when he may; WhyNotInto then
    // counts him by CountHeard.
    static const char* WhyNotInto(RelayRoom& room, const RelayTicket& ticket, const RelayGuest& guest);
    const char* WhyNotOpen(const std::string& name, const std::string& home) const;
    RelayRoom& Open(const std::string& name, const RelayGuest& master, engine::Json data);

    void SendAway(RelayGuest& member, const char* reason);
    void Kick(RelayGuest& guest, std::uint32_t id);
    // Sends a player away from the room's `chat` when he isn't in the room, or when the room has shut out his address.
    void KeepOnlyMembers(const std::string& chat, const RelayRoom& room);

    // Takes what a guest tells of himself, or of a bot if he is the master.
    void ChangeMember(RelayGuest& guest, const engine::Json& command);
    struct MemberChange {
        engine::Json Data;  // the member's data with the change
        engine::Json News;  // the change that the others are told
        // Puts the field's value from Data into News, in place of what the member has sent.
        void Correct(const char* field);
    };
    // Applies `delta` to the `data` of the member `id`: the guest himself, or a bot. Corrects a name that is taken, and
    // a finishing time that is too short. Throws when the change isn't as it should be.
    MemberChange CheckedChange(RelayGuest& guest, std::uint32_t id, const engine::Json& data,
                               const engine::Json& delta);
    void ChangeRoom(RelayGuest& guest, const engine::Json& delta);

    // Does what the relay decides in a room: adds bots, changes the master, and takes the race a step further.
    void Referee(RelayRoom& room);
    // Calls Referee without a packet from a guest. What Referee sends then counts for the master's home.
    void RefereeUnasked(RelayRoom& room);
    void AddBot(RelayRoom& room);
    void ListRooms(RelayGuest& guest) const;

    std::unordered_map<std::string, std::unique_ptr<RelayRoom>> _rooms;
    std::size_t _players = 0;  // in all rooms
    struct Holdings {
        std::size_t Rooms = 0;  // the number of rooms whose master is from this home
        std::size_t Held = 0;   // bytes that these rooms and the home's players take
    };
    std::unordered_map<std::string, Holdings> _holdings;  // of each home, by its address
    Brake _named{MostNamesTried, 600};                    // the names of friends' rooms that each home has tried
    const bool _playersMayEndRaces;
};

}  // namespace server
