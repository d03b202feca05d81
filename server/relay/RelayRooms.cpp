#include "server/relay/RelayRooms.h"

#include <algorithm>
#include <stdexcept>

#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/Message.h"
#include "protocol/relay/Refusals.h"
#include "protocol/relay/RoomWords.h"
#include "server/http/HomeOf.h"
#include "server/relay/RelayNames.h"
#include "server/relay/RelayRace.h"
#include "server/relay/RelayTicket.h"

namespace server {

using engine::Json;
using vexa::JsonDelta, vexa::MemberWords, vexa::Message, vexa::Refusals, vexa::RoomWords;

static constexpr std::size_t MostListed = 200;  // rooms
// Bots are made from a member's data, unless it takes more bytes than this: twice as many as a player's usually does.
static constexpr std::size_t LargestModel = 16 << 10;
// Data that the member who opens a room chooses, and nobody changes later.
static constexpr const char* ChosenAtOpening[] = {RoomWords::IsRanked, RoomWords::MaxPlayers};
// Data that only the relay decides.
static constexpr const char* DecidedHere[] = {RoomWords::SpawnOrder, RoomWords::AllPlayersReady, RoomWords::StartTime,
                                              RoomWords::GreenLight, RoomWords::CameIn,          RoomWords::Results,
                                              "MasterClientID"};

static std::ptrdiff_t Signed(std::size_t count) { return static_cast<std::ptrdiff_t>(count); }

static std::size_t MemoryOfNames(const std::set<std::pair<std::string, std::string>>& guests) {
    constexpr std::size_t Node = 100;  // bytes that an entry takes beside its texts
    std::size_t bytes = 0;
    for (const auto& [account, address] : guests) bytes += Node + account.size() + address.size();
    return bytes;
}

static std::string Framed(const Json& command) { return Message::Framed({command, Message::CommandPacket}); }

// Sends a packet to all members but `except`, which may be null.
static void Tell(const RelayRoom& room, const RelayGuest* except, std::string_view framed) {
    for (RelayGuest* member : room.Members)
        if (member != except) member->Send(framed);
}

static Json Id(std::uint32_t id) { return static_cast<std::int64_t>(id); }
static std::string Quoted(const std::string& text) { return Json(text).Text(); }

// The change that makes this data out of nothing. Written as text at once: a room may hold so much that all races would
// wait for copies of the trees.
static std::string WholeDelta(const Json& data) {
    std::string delta = "{";
    for (const auto& [name, value] : data.Fields())
        delta += (delta.size() > 1 ? "," : "") + Quoted(name) + ":[" + value.Text() + "]";
    return delta + "}";
}
// `delta` is a WholeDelta, or a change.
static std::string Record(std::uint32_t id, const std::string& delta, bool isBot = false) {
    return "{\"ID\":" + std::to_string(id) + ",\"ClientData\":" + delta + ",\"IsBot\":" + (isBot ? "true" : "false") +
           "}";
}
// The packet that tells the others of a member, or of a change of his data.
static std::string News(const std::string& record) {
    return Message::Framed({"{\"Client\":" + record + "}", Message::CommandPacket});
}

bool RelayRoom::IsRacing() const {
    const bool hasStarted = Data[RoomWords::StartTime].AsNumber() > 0 || Data[RoomWords::AllPlayersReady].AsBool();
    return hasStarted && Data[RoomWords::Results].Size() == 0;
}

// What the first bytes of a packet tell; the rest isn't decoded.
struct Beginning {
    std::uint32_t Id = 0;                  // whose car the packet is about; 0, which is nobody's, when it is too short
    std::optional<engine::Vector3> Place;  // where that car is now
};

static Beginning Read(const vexa::PacketStream::Packet& packet) {
    constexpr std::size_t Letters = 44, ForPlace = 32;  // letters that are decoded; bytes up to the end of the place
    const auto bytes = Message::Decompress(packet.Text.substr(0, Letters));
    const bool isKill = packet.Type == Message::CarKilled;
    if (!bytes || bytes->size() < (isKill ? sizeof(std::int64_t) : sizeof(std::uint32_t))) return {};
    vexa::ByteReader reader(*bytes);
    if (isKill) return {static_cast<std::uint32_t>(reader.Read<std::int64_t>()), {}};
    Beginning told{reader.Read<std::uint32_t>(), {}};
    constexpr std::int64_t Car = 0;  // marks news of where a car is
    if (bytes->size() < ForPlace || reader.Read<std::int64_t>() != Car) return told;
    reader.Read<double>();  // when
    engine::Vector3& place = told.Place.emplace();
    for (float* value : {&place.X, &place.Y, &place.Z}) *value = reader.Read<float>();
    return told;
}

// Keeps a line of a chat for members that come later. When there are too many lines, the address with the most loses
// its oldest one: so nobody can crowd out what others have written.
static void Remember(RelayRoom& room, const RelayGuest& writer, const std::string& text) {
    constexpr std::size_t MostLines = 30, LongestLine = 2048;  // lines; bytes
    if (text.size() > LongestLine) return;
    room.Log.push_back({writer.Address, writer.Name(), text, RelayRole::Clock()});
    if (room.Log.size() <= MostLines) return;
    const auto linesOfHome = [&](const RelayRoom::Line& line) {
        return std::ranges::count(room.Log, line.Address, &RelayRoom::Line::Address);
    };
    room.Log.erase(std::ranges::max_element(room.Log, {}, linesOfHome));
}

// A player without bots to drive has little to tell in a race, and strangers have little to tell before it. More would
// only fill the lines of the others.
double RelayRooms::ShareOf(const RelayGuest& guest) const {
    constexpr double OwnCar = 0.25;  // share of the bytes that a link may send
    if (!guest.Room) return 1;
    const RelayRoom& room = *guest.Room;
    if (!room.IsRacing()) return RelayRace::IsNameOfMatch(room.Name) ? OwnCar : 1;
    const bool drivesBots = room.Master == guest.Id || room.Course.BotsLeftBy == guest.Id;
    return drivesBots ? 1 : OwnCar;
}

// On the road a game sends something ten times a second. After so long a silence it has given the link up itself, and
// the others shall know it.
double RelayRooms::LongestSilence(const RelayGuest& guest) const {
    constexpr double OnTheRoad = 15;  // seconds
    return guest.Room && guest.Room->IsRacing() && RelayRace::MayDrive(*guest.Room, Clock())
               ? OnTheRoad
               : RelayRole::LongestSilence(guest);
}

void RelayRooms::Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    if (!guest.Room) return;
    RelayRoom& room = *guest.Room;
    const Beginning told = Read(packet);
    // Other packets begin with letters, which read as a higher id than any.
    const bool isAboutCar = told.Id <= _lastId;
    if (isAboutCar && told.Id != guest.Id) {
        if (std::ranges::find(room.Bots, told.Id, &RelayBot::Id) == room.Bots.end())
            throw std::invalid_argument("it is about somebody else's car");
        if (room.Master != guest.Id) return;  // he may have been the master of these bots until now
    }
    if (isAboutCar && told.Place) {
        if (!RelayRace::MayDrive(room, Clock())) return;
        RelayRace::NotePlace(room, told.Id, *told.Place, Clock());
    }
    std::string framed(packet.Text);
    framed += static_cast<char>(packet.Type);
    if (packet.Type == Message::RelayPacket && room.Data[RoomWords::KeepOfflineLog].AsBool())
        Remember(room, guest, framed);
    Tell(room, &guest, framed);
}

void RelayRooms::Command(RelayGuest& guest, const Json& command) {
    if (command.Has("Room"))
        Join(guest, command);
    else if (command.Has("ListRooms"))
        ListRooms(guest);
    else if (!guest.Room)
        return;
    else if (command.Has("ClientData"))
        ChangeMember(guest, command);
    else if (command.Has("RoomData"))
        ChangeRoom(guest, command["RoomData"]);
    else if (command.Has("Kick"))
        Kick(guest, static_cast<std::uint32_t>(command["Kick"].AsInt()));
}

// Refuses a member without data: games overlook him, and a later member would wait for him and seem to be late himself.
static void CheckMember(const Json& data) {
    if (data.Size() == 0) throw std::invalid_argument("a member without data");
}

static void Refuse(RelayGuest& guest, const char* reason) {
    guest.SendCommand(Json::Object({{"Kicked", true}, {"Reason", reason}}));
}

Json RelayRooms::AllowedRoomData(const std::string& room, Json wanted) const {
    if (RelayRace::IsNameOfMatch(room)) return RelayRace::DataOfMatch(wanted);
    return IsPrivate(room) ? RelayRace::DataOfFriends(std::move(wanted)) : wanted;
}

RelayRoom* RelayRooms::Find(const std::string& name) const {
    const auto found = _rooms.find(name);
    return found == _rooms.end() ? nullptr : found->second.get();
}

// The link with which the guest's player is in the room already; null when he isn't there.
static RelayGuest* OtherLink(const RelayRoom& room, const RelayGuest& guest) {
    for (RelayGuest* member : room.Members)
        if (member->Account == guest.Account && member->Address == guest.Address) return member;
    return nullptr;
}

const RelayGuest* RelayRooms::FindMember(const std::string& name, const RelayGuest& guest) const {
    const RelayRoom* room = Find(name);
    return room ? OtherLink(*room, guest) : nullptr;
}

std::size_t RelayRooms::CountFrom(const std::string& name, const std::string& address) const {
    const RelayRoom* room = Find(name);
    if (!room) return 0;
    return static_cast<std::size_t>(std::ranges::count_if(room->Members, [&](const RelayGuest* member) {
        return member->Address == address && RelayRace::TakesPart(*room, *member, Clock());
    }));
}

// The members of a room hear only so much from one address.
bool RelayRooms::CountHeard(RelayRoom& room, const RelayGuest& guest) {
    return room.Heard.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

// True for newcomers from an address from which a member was sent away.
static bool IsShutOut(const RelayRoom& room, const RelayGuest& guest) {
    return !room.Stayed.contains({guest.Account, guest.Address}) &&
           std::ranges::any_of(room.SentAway, [&](const auto& away) { return away.second == guest.Address; });
}

// True when a newcomer would be told so much of the members that it filled his line for many seconds.
static bool IsFullOfData(const RelayRoom& room) {
    constexpr std::size_t Most = RelayRace::Cars * RelayRole::MostData;
    if (room.Members.size() < RelayRace::Cars) return false;
    std::size_t bytes = 0;
    return std::ranges::any_of(room.Members, [&](const RelayGuest* member) {
        if (member->IsAnnounced) bytes += Record(member->Id, WholeDelta(member->ClientData)).size();
        return bytes > Most;
    });
}

std::size_t RelayRooms::CountRoomsOf(const std::string& home) const {
    const auto found = _homes.find(home);
    return found == _homes.end() ? 0 : found->second.Rooms;
}

std::size_t RelayRooms::CountNamedRoomsOf(const std::string& home) const {
    return static_cast<std::size_t>(std::ranges::count_if(
        _rooms, [&](const auto& each) { return each.second->Home == home && !RelayRace::IsNameOfMatch(each.first); }));
}

bool RelayRooms::MayHold(const std::string& home, std::ptrdiff_t more) const {
    const auto found = _homes.find(home);
    const std::size_t held = found == _homes.end() ? 0 : found->second.Held;
    return more <= 0 || held + static_cast<std::size_t>(more) <= MostHeldByHome;
}

void RelayRooms::Hold(const std::string& home, std::size_t& held, std::ptrdiff_t more) {
    held += static_cast<std::size_t>(more);
    Home& all = _homes[home];
    all.Held += static_cast<std::size_t>(more);
    if (all.Held == 0) _homes.erase(home);  // it has no rooms, either: each room holds some bytes
}

void RelayRooms::Charge(RelayRoom& room, const std::string* home) {
    const std::ptrdiff_t held = Signed(room.Held);
    --_homes[room.Home].Rooms;
    Hold(room.Home, room.Held, -held);
    if (!home) return;
    room.Home = *home;
    ++_homes[room.Home].Rooms;
    Hold(room.Home, room.Held, held);
}

bool RelayRooms::TryTicket(const RelayTicket& ticket, const RelayGuest& guest) {
    if (!IsOpenTo(ticket.Room, guest) || !ticket.Opens()) return false;
    // The name of a friends' room is its key: nobody may try thousands until he finds one.
    return !IsPrivate(ticket.Room) || RelayRace::IsNameOfMatch(ticket.Room) ||
           _named.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

// A friend who lost his link comes back, while the old link still has his place in a closed room.
void RelayRooms::CloseLostLink(const std::string& name, const RelayGuest& guest) {
    const RelayRoom* room = Find(name);
    if (!room || !RelayRace::IsOfFriends(*room) || !RelayRace::IsClosed(*room)) return;
    if (RelayGuest* lost = OtherLink(*room, guest)) {
        Refuse(*lost, Refusals::Full);
        Leave(*lost);
    }
}

const char* RelayRooms::WhyNotInto(RelayRoom& room, const RelayTicket& ticket, const RelayGuest& guest) {
    if (room.IsRacing() && !RelayRace::IsOfFriends(room)) return Refusals::RaceActive;
    // A key opens the room once: nobody takes the place of another matched player.
    const bool hasCome = !ticket.Key.empty() && std::ranges::count(room.Members, ticket.Key, &RelayGuest::Key) > 0;
    if (room.Members.size() >= MostMembers || RelayRace::IsClosed(room) || hasCome || IsFullOfData(room))
        return Refusals::Full;
    if (room.SentAway.contains({guest.Account, guest.Address})) return Refusals::Kicked;
    if (IsShutOut(room, guest)) return Refusals::Closed;
    // The other members are told all of each newcomer, which fills their lines.
    return CountHeard(room, guest) ? nullptr : Refusals::Full;
}

bool RelayRooms::MayOpen(const std::string& name, const std::string& home) const {
    return _rooms.size() < MostRooms && CountRoomsOf(home) < MostRoomsOfHome &&
           (RelayRace::IsNameOfMatch(name) || CountNamedRoomsOf(home) < MostNamesOfHome);
}

RelayRoom& RelayRooms::Open(const std::string& name, const RelayGuest& master, Json data) {
    std::unique_ptr<RelayRoom>& room = _rooms[name];
    room = std::make_unique<RelayRoom>(name, std::vector<RelayGuest*>(), master.Id, std::move(data), Clock());
    room->Home = master.Address;
    Hold(room->Home, room->Held, Signed(MemoryOf(room->Data)));
    ++_homes[room->Home].Rooms;
    return *room;
}

// Tells a newcomer all about the room that he has asked for by that name, and the others about him.
static void Introduce(RelayGuest& guest, const std::string& askedName) {
    const RelayRoom& room = *guest.Room;
    std::string members;
    const auto add = [&](std::uint32_t id, const Json& data, bool isBot) {
        members += (members.empty() ? "\"" : ",\"") + std::to_string(id) + "\":" + Record(id, WholeDelta(data), isBot);
    };
    for (const RelayGuest* member : room.Members)
        if (member->IsAnnounced || member == &guest) add(member->Id, member->ClientData, false);
    for (const RelayBot& bot : room.Bots) add(bot.Id, bot.ClientData, true);
    guest.Send(Message::Framed({"{\"ClientID\":" + std::to_string(guest.Id) + ",\"Room\":{\"Name\":" +
                                    Quoted(askedName) + ",\"MasterClientID\":" + std::to_string(room.Master) +
                                    ",\"RoomData\":" + WholeDelta(room.Data) + ",\"Clients\":{" + members + "}}}",
                                Message::CommandPacket}));
    for (const RelayRoom::Line& line : room.Log) guest.Send(line.Text);
    if (guest.IsAnnounced) Tell(room, &guest, News(Record(guest.Id, WholeDelta(guest.ClientData))));
}

Json RelayRooms::NewMemberData(const Json& command) const {
    Json data = AllowedMemberData(Changed(Json::Object(), command["ClientData"]));
    // The guest's game may still hold the times of an earlier race.
    for (const char* key : {MemberWords::TotalTime, MemberWords::LapTimes, MemberWords::CanStartFrom}) data.Remove(key);
    CheckMember(data);
    return data;
}

Json RelayRooms::NewRoomData(const std::string& room, const Json& command) const {
    Json wanted = command["RoomData"].IsObject() ? command["RoomData"] : Json::Object();
    CheckShape(wanted);
    if (wanted.Text().size() > MostData) throw std::invalid_argument("too much data");
    for (const char* key : DecidedHere) wanted.Remove(key);
    return AllowedRoomData(room, std::move(wanted));
}

void RelayRooms::Join(RelayGuest& guest, const Json& command) {
    const std::string& askedName = command["Room"].AsString();  // in a match, with the player's key behind it
    const RelayTicket ticket = RelayTicket::Read(askedName);
    if (ticket.Room.empty() || askedName.size() > LongestName) throw std::invalid_argument("no name for a room");
    const std::string& name = ticket.Room;
    Json clientData = NewMemberData(command), roomData = NewRoomData(name, command);
    Leave(guest);
    guest.Account = command["UniqueId"].AsString().substr(0, LongestName);
    if (!TryTicket(ticket, guest)) return Refuse(guest, Refusals::Closed);
    CloseLostLink(name, guest);
    RelayRoom* room = Find(name);
    if (room) {
        if (const char* reason = WhyNotInto(*room, ticket, guest)) return Refuse(guest, reason);
        TellApart(*room, guest, clientData);  // no two members have the same name
    } else if (!MayOpen(name, guest.Address)) {
        return Refuse(guest, Refusals::Full);
    }
    const std::size_t own = MemoryOf(clientData);
    if (!MayHold(guest.Address, Signed(own + MemoryOf(roomData)))) return Refuse(guest, Refusals::Full);
    Hold(guest.Address, guest.Held, Signed(own));
    // A new room opens only now that nothing refuses the guest: without a member it would never close.
    if (!room) room = &Open(name, guest, std::move(roomData));
    guest.Room = room;
    guest.IsIn = true;
    guest.Key = ticket.Key;
    guest.ClientData = std::move(clientData);
    guest.IsAnnounced = TakeAnnouncement(*room, guest);  // false when too many from his address come to a public chat
    room->Members.push_back(&guest);
    ++_players;
    Introduce(guest, askedName);
    Referee(*room);
}

void RelayRooms::Leave(RelayGuest& guest) {
    if (!guest.Room) return;
    RelayRoom& room = *std::exchange(guest.Room, nullptr);
    guest.IsIn = false;
    std::erase(room.Members, &guest);
    --_players;
    Hold(guest.Address, guest.Held, -Signed(guest.Held));
    room.Course.Drives.erase(guest.Id);
    if (Talks && IsPrivate(room.Name)) Talks->KeepOnlyMembers(room.Name + ChatSuffix, room);  // he leaves its chat, too
    if (room.Members.empty()) {
        Charge(room, nullptr);                 // the room's data no longer counts for anybody
        _rooms.erase(std::string(room.Name));  // a copy, since the name goes with the room
        return;
    }
    Json news = Json::Object({{"ClientLeft", Id(guest.Id)}});
    if (room.Master == guest.Id) {
        room.Master = room.Members.front()->Id;
        // The room's data counts for the new master's address. Otherwise the members that stay could fill up what the
        // last master's address may hold, and keep it out of all rooms.
        Charge(room, &room.Members.front()->Address);
        news.Set("MasterID", Id(room.Master));
    }
    if (guest.IsAnnounced || news.Has("MasterID")) Tell(room, nullptr, Framed(news));
    Referee(room);
}

void RelayRooms::Tick() {
    std::vector<RelayGuest*> late;
    for (const auto& [name, room] : _rooms)
        for (RelayGuest* member : room->Members)
            if (RelayRace::IsLate(*room, *member, Clock())) late.push_back(member);
    for (RelayGuest* member : late) {
        Refuse(*member, Refusals::Late);
        Leave(*member);
    }
    // What members are told here counts for the room's address, since no packet has asked for it. When all members are
    // from that address, they wait until its line is free.
    for (const auto& [name, room] : _rooms) {
        const std::string& address = room->Home;
        const auto home = Homes->All.find(address);
        const bool hasLine = home != Homes->All.end() && !IsThisMachine(address);
        if (hasLine && home->second.Line.IsFull(Clock()) &&
            std::ranges::all_of(room->Members, [&](const RelayGuest* each) { return each->Address == address; }))
            continue;
        const std::size_t sentBefore = BytesSent;
        Referee(*room);
        if (hasLine) home->second.Line.CountSent(BytesSent - sentBefore, Clock());
    }
}

void RelayRooms::Referee(RelayRoom& room) {
    while (RelayRace::WantsBot(room, Clock())) {
        const std::uint32_t id = ++_lastId;
        // Large data of a member isn't copied for bots: hundreds of rooms may want them at the same moment, while all
        // races wait.
        static const Json anybody;
        const RelayGuest& weakest = RelayRace::Weakest(room);
        const Json& model = weakest.Held <= LargestModel ? weakest.ClientData : anybody;
        const RelayBot& bot = room.Bots.emplace_back(id, RelayRace::MakeBot(room, id, model));
        Hold(room.Home, room.Held, Signed(MemoryOf(bot.ClientData)));
        Tell(room, nullptr, News(Record(id, WholeDelta(bot.ClientData), true)));
    }
    if (const RelayGuest* next = RelayRace::NextMaster(room, Clock())) {
        room.Course.BotsLeftBy = std::exchange(room.Master, next->Id);
        room.Course.BotsMoved = Clock();
        Charge(room, &next->Address);
        // Games learn of a new master when a member leaves. Here nobody does: no member has the id 0.
        Tell(room, nullptr, Framed(Json::Object({{"ClientLeft", 0}, {"MasterID", Id(room.Master)}})));
    }
    Json::Members decided = RelayRace::Decide(room, Clock());
    const auto isKnown = [&](const auto& member) { return room.Data[member.first] == member.second; };
    if (std::ranges::all_of(decided, isKnown)) return;
    Json changed = room.Data;
    for (auto& [name, value] : decided) changed.Set(name, std::move(value));
    const Json delta = JsonDelta::Diff(room.Data, changed);
    room.Data = std::move(changed);
    Tell(room, nullptr, Framed(Json::Object({{"RoomData", delta}})));
}

void RelayRooms::MemberChange::Correct(const char* field) {
    News.Remove(field);
    News.Set(field, Json::Array({Data[field]}));
}

RelayRooms::MemberChange RelayRooms::CheckedChange(RelayGuest& guest, std::uint32_t id, const Json& data,
                                                   const Json& delta) {
    RelayRoom& room = *guest.Room;
    const bool isBot = id != guest.Id;
    const double now = Clock();
    MemberChange change{Changed(data, delta), delta};
    CheckMember(change.Data);
    if (!RelayRace::CanTell(room, id, change.Data, delta, now, _isDevelopers))
        throw std::invalid_argument("times that can't be");
    if (!isBot && delta.Has("User") && TellApart(room, guest, change.Data)) change.Correct("User");
    if (!delta.Has(MemberWords::TotalTime)) return change;
    // The others are told the time that counts, not the one that he claims.
    const double claimed = change.Data[MemberWords::TotalTime].AsNumber();
    const double earliestFinish = guest.News.Oldest(now);  // he would have told sooner of one before it
    const double time = RelayRace::TakeTime(room, id, claimed, earliestFinish, isBot ? "" : guest.Address);
    if (time > 0) {
        change.Data.Set(MemberWords::TotalTime, time);
        change.Correct(MemberWords::TotalTime);
    }
    return change;
}

void RelayRooms::ChangeMember(RelayGuest& guest, const Json& command) {
    RelayRoom& room = *guest.Room;
    const auto id = static_cast<std::uint32_t>(command["ID"].AsInt());
    const auto bot = std::ranges::find(room.Bots, id, &RelayBot::Id);
    const bool isBot = bot != room.Bots.end() && room.Master == guest.Id;
    if (!isBot && id != guest.Id) throw std::invalid_argument("a change of somebody else's data");
    Json& data = isBot ? bot->ClientData : guest.ClientData;
    MemberChange change = CheckedChange(guest, id, data, command["ClientData"]);
    const std::ptrdiff_t more = Signed(MemoryOf(change.Data)) - Signed(MemoryOf(data));
    const std::string& home = isBot ? room.Home : guest.Address;
    if (!MayHold(home, more)) throw std::invalid_argument("too much data from one address");
    Hold(home, isBot ? room.Held : guest.Held, more);
    data = std::move(change.Data);
    if (change.News.Size() == 0) return;
    Tell(room, &guest, News(Record(id, change.News.Text(), isBot)));
    Referee(room);
}

void RelayRooms::ChangeRoom(RelayGuest& guest, const Json& delta) {
    RelayRoom& room = *guest.Room;
    if (room.Master != guest.Id) throw std::invalid_argument("only the master changes the room's data");
    const auto isChanged = [&](const char* key) { return delta.Has(key); };
    if ((delta.Has(RoomWords::TrackId) && (room.Data[RoomWords::IsRanked].AsBool() || room.IsRacing())) ||
        std::ranges::any_of(ChosenAtOpening, isChanged) || std::ranges::any_of(DecidedHere, isChanged))
        throw std::invalid_argument("a change of the race");
    Json changed = Changed(room.Data, delta);
    const std::ptrdiff_t more = Signed(MemoryOf(changed)) - Signed(MemoryOf(room.Data));
    if (!MayHold(room.Home, more)) throw std::invalid_argument("too much data from one address");
    Hold(room.Home, room.Held, more);
    room.Data = std::move(changed);
    if (delta.Size() > 0) Tell(room, &guest, Framed(Json::Object({{"RoomData", delta}})));
}

void RelayRooms::Kick(RelayGuest& guest, std::uint32_t id) {
    RelayRoom& room = *guest.Room;
    if (room.Master != guest.Id) throw std::invalid_argument("only the master may kick");
    // Friends choose their company, and only until they race.
    if (room.Data[RoomWords::IsRanked].AsBool(true) || room.IsRacing())
        throw std::invalid_argument("nobody is kicked here");
    const auto kicked = std::ranges::find(room.Members, id, &RelayGuest::Id);
    if (kicked == room.Members.end() || *kicked == &guest) return;
    RelayGuest& member = **kicked;
    const auto listed = [&] { return MemoryOfNames(room.Stayed) + MemoryOfNames(room.SentAway); };
    const std::size_t before = listed();
    for (const RelayGuest* each : room.Members) room.Stayed.emplace(each->Account, each->Address);
    room.Stayed.erase({member.Account, member.Address});
    room.SentAway.emplace(member.Account, member.Address);
    Hold(room.Home, room.Held, Signed(listed()) - Signed(before));
    Refuse(member, Refusals::Kicked);
    Leave(member);
}

void RelayRooms::KeepOnlyMembers(const std::string& chat, const RelayRoom& room) {
    const RelayRoom* talks = Find(chat);
    if (!talks) return;
    for (RelayGuest* member : std::vector(talks->Members)) {
        if (IsOpenTo(chat, *member) && !IsShutOut(room, *member)) continue;
        Refuse(*member, Refusals::Kicked);
        Leave(*member);
    }
}

void RelayRooms::ListRooms(RelayGuest& guest) const {
    Json list = Json::Array();
    std::size_t bots = 0;
    for (const auto& [name, room] : _rooms) bots += room->Bots.size();
    for (const auto& [name, room] : _rooms) {
        if (list.Size() == MostListed) break;
        if (IsPrivate(name)) continue;
        const std::string& friendly = room->Data[RoomWords::FriendlyName].AsString();
        list.Add(Json::Object({{"Name", name},
                               {"FriendlyName", friendly.size() > LongestName ? "" : friendly},
                               {"PlayerCount", static_cast<std::int64_t>(room->Members.size() + room->Bots.size())},
                               {"MaxPlayers", room->Data[RoomWords::MaxPlayers].AsInt(MostMembers)},
                               {"InProgress", room->IsRacing()},
                               {"Password", ""}}));
    }
    guest.Send(Framed(Json::Object({{"RoomList", std::move(list)},
                                    {"Players", static_cast<std::int64_t>(_players)},
                                    {"Bots", static_cast<std::int64_t>(bots)},
                                    {"Rooms", static_cast<std::int64_t>(_rooms.size())}})));
}

}  // namespace server
