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

// Players who race together meet in a room of the relay, which passes on what each of them says. Chats are rooms, too.
//
// A guest is a player who is connected to the relay, and a member is a guest who is in a room. One member is the room's
// master: he may change the room's data, and his game drives the room's bots. A member is announced when the others are
// told that he is there. All members are, except some in open chats.
//
// A matched room is for strangers. A friends' room is for players who know its name. Both are private: no list shows
// them. Other rooms are for trying things out.
//
// A home is a net address from which guests come: players in one house share it. Rooms, bytes and news are counted for
// each home, so that nobody can use up the relay.

// Data of a room that only the relay decides.
static constexpr const char* DecidedHere[] = {RoomWords::SpawnOrder, RoomWords::AllPlayersReady, RoomWords::StartTime,
                                              RoomWords::GreenLight, RoomWords::CameIn,          RoomWords::Results,
                                              "MasterClientID"};

static Json Id(std::uint32_t id) { return static_cast<std::int64_t>(id); }
static std::string Quoted(const std::string& text) { return Json(text).Text(); }

// The packet that brings a command to a game.
static std::string Framed(const Json& command) { return Message::Framed({command, Message::CommandPacket}); }
static std::string FramedText(std::string command) {
    return Message::Framed({std::move(command), Message::CommandPacket});
}

// All data as one change (JsonDelta), for a game that has no copy of the data yet. Each value stands in an array, which
// marks it as new. The change is written as text: copying much data into a JSON tree would keep all races waiting.
static std::string WholeChange(const Json& data) {
    std::string change = "{";
    for (const auto& [name, value] : data.Fields())
        change += (change.size() > 1 ? "," : "") + Quoted(name) + ":[" + value.Text() + "]";
    return change + "}";
}

// What games are told of a member or a bot: a change of his data.
static std::string Record(std::uint32_t id, const std::string& change, bool isBot) {
    return "{\"ID\":" + std::to_string(id) + ",\"ClientData\":" + change + ",\"IsBot\":" + (isBot ? "true" : "false") +
           "}";
}
static std::string Record(const RelayGuest& member) { return Record(member.Id, WholeChange(member.ClientData), false); }
static std::string Record(const RelayBot& bot) { return Record(bot.Id, WholeChange(bot.ClientData), true); }
// The packet with one such record.
static std::string FramedRecord(const std::string& record) { return FramedText("{\"Client\":" + record + "}"); }

static void TellAll(const RelayRoom& room, std::string_view framed) {
    for (RelayGuest* member : room.Members) member->Send(framed);
}
static void TellOthers(const RelayRoom& room, const RelayGuest& teller, std::string_view framed) {
    for (RelayGuest* member : room.Members)
        if (member != &teller) member->Send(framed);
}

bool RelayRoom::IsRacing() const {
    const bool hasStarted = Data[RoomWords::StartTime].AsNumber() > 0 || Data[RoomWords::AllPlayersReady].AsBool();
    return hasStarted && Data[RoomWords::Results].Size() == 0;
}

// The share of a link's bytes that this guest may send. A guest with little to tell gets a small share, so that he
// can't fill up the internet connections of the other members.
double RelayRooms::ShareOf(const RelayGuest& guest) const {
    constexpr double All = 1, Small = 0.25;
    if (!guest.Room) return All;
    const RelayRoom& room = *guest.Room;
    const bool waitsForMatch = !room.IsRacing() && RelayRace::IsNameOfMatch(room.Name);
    if (waitsForMatch) return Small;
    const bool drivesBots = room.Master == guest.Id;
    const bool hasDrivenBots = room.Course.BotsLeftBy == guest.Id;  // and may still send old news of them
    const bool drivesOnlyOwnCar = room.IsRacing() && !drivesBots && !hasDrivenBots;
    return drivesOnlyOwnCar ? Small : All;
}

// On the road a game sends something ten times a second. After 15 seconds of silence, its driver counts as gone.
double RelayRooms::LongestSilence(const RelayGuest& guest) const {
    constexpr double OnTheRoad = 15;  // seconds
    const bool isOnTheRoad = guest.Room && guest.Room->IsRacing() && RelayRace::MayDrive(*guest.Room, Clock());
    return isOnTheRoad ? OnTheRoad : RelayRole::LongestSilence(guest);
}

RelayRoom* RelayRooms::Find(const std::string& name) const {
    const auto found = _rooms.find(name);
    return found == _rooms.end() ? nullptr : found->second.get();
}

// The player's link to this room; null when he has none. It may be another link than `player`.
static RelayGuest* LinkInRoom(const RelayRoom& room, const RelayGuest& player) {
    for (RelayGuest* member : room.Members)
        if (member->Account == player.Account && member->Address == player.Address) return member;
    return nullptr;
}

const RelayGuest* RelayRooms::FindMember(const std::string& name, const RelayGuest& guest) const {
    const RelayRoom* room = Find(name);
    return room ? LinkInRoom(*room, guest) : nullptr;
}

std::size_t RelayRooms::CountFrom(const std::string& name, const std::string& address) const {
    const RelayRoom* room = Find(name);
    if (!room) return 0;
    return static_cast<std::size_t>(std::ranges::count_if(room->Members, [&](const RelayGuest* member) {
        return member->Address == address && RelayRace::TakesPart(*room, *member, Clock());
    }));
}

std::size_t RelayRooms::CountRoomsOf(const std::string& home) const {
    const auto found = _holdings.find(home);
    return found == _holdings.end() ? 0 : found->second.Rooms;
}

std::size_t RelayRooms::CountRoomsOutsideMatches(const std::string& home) const {
    return static_cast<std::size_t>(std::ranges::count_if(
        _rooms, [&](const auto& each) { return each.second->Home == home && !RelayRace::IsNameOfMatch(each.first); }));
}

bool RelayRooms::MayHold(const std::string& home, std::size_t before, std::size_t after) const {
    if (after <= before) return true;
    const auto found = _holdings.find(home);
    const std::size_t held = found == _holdings.end() ? 0 : found->second.Held;
    return held + (after - before) <= MostHeldByHome;
}

void RelayRooms::SetHeld(const std::string& home, std::size_t& held, std::size_t bytes) {
    Holdings& sums = _holdings[home];
    sums.Held = sums.Held - held + bytes;
    held = bytes;
    if (sums.Held == 0) _holdings.erase(home);  // it has no rooms, either: each room holds some bytes
}

void RelayRooms::CountFor(const std::string& home, RelayRoom& room, std::size_t bytes) {
    room.Home = home;
    SetHeld(home, room.Held, bytes);
    ++_holdings[home].Rooms;
}

void RelayRooms::CountForNobody(RelayRoom& room) {
    --_holdings[room.Home].Rooms;
    SetHeld(room.Home, room.Held, 0);
}

void RelayRooms::SetData(RelayRoom& room, Json data) {
    SetHeld(room.Home, room.Held, room.Held - MemoryOf(room.Data) + MemoryOf(data));
    room.Data = std::move(data);
}

void RelayRooms::MakeMaster(RelayRoom& room, const RelayGuest& member) {
    room.Master = member.Id;
    // The room must not go on counting for the old master's home: its new members could use up all that this home may
    // hold.
    const std::size_t held = room.Held;  // CountForNobody sets it to 0
    CountForNobody(room);
    CountFor(member.Address, room, held);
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

static void Refuse(RelayGuest& guest, const char* reason) {
    guest.SendCommand(Json::Object({{"Kicked", true}, {"Reason", reason}}));
}

void RelayRooms::SendAway(RelayGuest& member, const char* reason) {
    Refuse(member, reason);
    Leave(member);
}

// Refuses a member without data. The other games wouldn't list him, and would wait in vain for one more driver.
static void CheckMember(const Json& data) {
    if (data.Size() == 0) throw std::invalid_argument("a member without data");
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

Json RelayRooms::AllowedRoomData(const std::string& room, Json wanted) const {
    if (RelayRace::IsNameOfMatch(room)) return RelayRace::DataOfMatch(wanted);
    return IsPrivate(room) ? RelayRace::DataOfFriends(std::move(wanted)) : wanted;
}

bool RelayRooms::TryTicket(const RelayTicket& ticket, const RelayGuest& guest) {
    if (!IsOpenTo(ticket.Room, guest) || !ticket.Opens()) return false;
    const bool isNamedByFriends = IsPrivate(ticket.Room) && !RelayRace::IsNameOfMatch(ticket.Room);
    // A friends' room has no key but its name. So each address may try only some names, and nobody finds a room by
    // guessing.
    return !isNamedByFriends || _named.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

// Lets a friend back into his room before the relay has noticed that his old link is lost. If the room is full, the old
// link is closed to make place for him.
void RelayRooms::CloseLostLink(const std::string& name, const RelayGuest& guest) {
    const RelayRoom* room = Find(name);
    if (!room || !RelayRace::IsOfFriends(*room) || !RelayRace::IsFull(*room)) return;
    if (RelayGuest* lost = LinkInRoom(*room, guest)) SendAway(*lost, Refusals::Full);
}

// True when the data of the announced members would fill up a newcomer's internet connection for many seconds.
static bool IsFullOfData(const RelayRoom& room) {
    constexpr std::size_t Most = RelayRace::Cars * RelayRole::MostData;
    if (room.Members.size() < RelayRace::Cars) return false;
    std::size_t bytes = 0;
    for (const RelayGuest* member : room.Members) {
        if (member->IsAnnounced) bytes += Record(*member).size();
        if (bytes > Most) return true;
    }
    return false;
}

// When a member is sent away, his address is shut out, because he could come back under another name. Only players who
// were in the room at that time may still come from that address.
static bool IsShutOut(const RelayRoom& room, const RelayGuest& guest) {
    const bool wasThere = room.Stayed.contains({guest.Account, guest.Address});
    return !wasThere &&
           std::ranges::any_of(room.SentAway, [&](const auto& away) { return away.second == guest.Address; });
}

bool RelayRooms::CountHeard(RelayRoom& room, const RelayGuest& guest) {
    return room.Heard.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

const char* RelayRooms::WhyNotInto(RelayRoom& room, const RelayTicket& ticket, const RelayGuest& guest) {
    if (room.IsRacing() && !RelayRace::IsOfFriends(room)) return Refusals::RaceActive;
    // A key opens the room once: nobody takes the place of another matched player.
    const bool isKeyUsed = !ticket.Key.empty() && std::ranges::count(room.Members, ticket.Key, &RelayGuest::Key) > 0;
    if (room.Members.size() >= MostMembers || RelayRace::IsFull(room) || isKeyUsed || IsFullOfData(room))
        return Refusals::Full;
    if (room.SentAway.contains({guest.Account, guest.Address})) return Refusals::Kicked;
    if (IsShutOut(room, guest)) return Refusals::Closed;
    const bool mayBeHeard = CountHeard(room, guest);  // the members hear of each newcomer
    return mayBeHeard ? nullptr : Refusals::Full;
}

const char* RelayRooms::WhyNotOpen(const std::string& name, const std::string& home) const {
    const bool mayOpen = _rooms.size() < MostRooms && CountRoomsOf(home) < MostRoomsOfHome &&
                         (RelayRace::IsNameOfMatch(name) || CountRoomsOutsideMatches(home) < MostNamesOfHome);
    return mayOpen ? nullptr : Refusals::Full;
}

RelayRoom& RelayRooms::Open(const std::string& name, const RelayGuest& master, Json data) {
    std::unique_ptr<RelayRoom>& room = _rooms[name];
    room = std::make_unique<RelayRoom>(name, std::vector<RelayGuest*>(), master.Id, std::move(data), Clock());
    CountFor(master.Address, *room, MemoryOf(room->Data));
    return *room;
}

// Tells a newcomer all about the room, and the other members about him. `askedName` is the name that he has asked for.
static void Introduce(RelayGuest& guest, const std::string& askedName) {
    const RelayRoom& room = *guest.Room;
    std::string members;
    const auto add = [&](std::uint32_t id, const std::string& record) {
        members += (members.empty() ? "\"" : ",\"") + std::to_string(id) + "\":" + record;
    };
    for (const RelayGuest* member : room.Members)
        if (member->IsAnnounced || member == &guest) add(member->Id, Record(*member));
    for (const RelayBot& bot : room.Bots) add(bot.Id, Record(bot));
    guest.Send(FramedText("{\"ClientID\":" + std::to_string(guest.Id) + ",\"Room\":{\"Name\":" + Quoted(askedName) +
                          ",\"MasterClientID\":" + std::to_string(room.Master) +
                          ",\"RoomData\":" + WholeChange(room.Data) + ",\"Clients\":{" + members + "}}}"));
    for (const RelayRoom::Line& line : room.Log) guest.Send(line.Text);
    if (guest.IsAnnounced) TellOthers(room, guest, FramedRecord(Record(guest)));
}

void RelayRooms::Join(RelayGuest& guest, const Json& command) {
    // A matched player asks for the room's name with his own key behind it. The ticket holds both apart.
    const std::string& askedName = command["Room"].AsString();
    const RelayTicket ticket = RelayTicket::Read(askedName);
    const std::string& name = ticket.Room;
    if (name.empty() || askedName.size() > LongestName) throw std::invalid_argument("no name for a room");
    Json memberData = NewMemberData(command), roomData = NewRoomData(name, command);

    Leave(guest);  // the room in which he was until now
    guest.Account = command["UniqueId"].AsString().substr(0, LongestName);
    if (!TryTicket(ticket, guest)) return Refuse(guest, Refusals::Closed);
    CloseLostLink(name, guest);
    RelayRoom* room = Find(name);
    const char* refusal = room ? WhyNotInto(*room, ticket, guest) : WhyNotOpen(name, guest.Address);
    if (refusal) return Refuse(guest, refusal);
    if (room) TellApart(*room, guest, memberData);  // no two members have the same name
    const std::size_t held = MemoryOf(memberData);
    // At most: only a new room takes `roomData`.
    const std::size_t mostHeld = held + MemoryOf(roomData);
    if (!MayHold(guest.Address, 0, mostHeld)) return Refuse(guest, Refusals::Full);

    // A new room opens only now that nothing refuses the guest: without a member it would never close.
    if (!room) room = &Open(name, guest, std::move(roomData));
    SetHeld(guest.Address, guest.Held, held);
    guest.Room = room;
    guest.IsIn = true;  // his link doesn't count as idle
    guest.Key = ticket.Key;
    guest.ClientData = std::move(memberData);
    guest.IsAnnounced = CountAnnouncement(*room, guest);  // false when too many from his address come to an open chat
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
    SetHeld(guest.Address, guest.Held, 0);
    room.Course.Drives.erase(guest.Id);
    // The room's chat is only for its members, so the guest must leave the chat, too.
    if (Chats && IsPrivate(room.Name)) Chats->KeepOnlyMembers(room.Name + ChatSuffix, room);
    if (room.Members.empty()) {
        CountForNobody(room);
        _rooms.erase(std::string(room.Name));  // a copy, since the name goes with the room
        return;
    }
    Json news = Json::Object({{"ClientLeft", Id(guest.Id)}});
    const bool wasMaster = room.Master == guest.Id;
    if (wasMaster) {
        MakeMaster(room, *room.Members.front());
        news.Set("MasterID", Id(room.Master));
    }
    // Members who have never heard of the guest needn't hear that he leaves.
    if (guest.IsAnnounced || wasMaster) TellAll(room, Framed(news));
    Referee(room);
}

void RelayRooms::KeepOnlyMembers(const std::string& chat, const RelayRoom& room) {
    const RelayRoom* chatRoom = Find(chat);
    if (!chatRoom) return;
    // IsOpenTo alone isn't enough: a player whom the master has sent away may have a second link to the room.
    for (RelayGuest* member : std::vector(chatRoom->Members))  // a copy, since SendAway takes members off the list
        if (!IsOpenTo(chat, *member) || IsShutOut(room, *member)) SendAway(*member, Refusals::Kicked);
}

// Bytes that the room's lists of accounts and addresses take.
static std::size_t MemoryOfNames(const RelayRoom& room) {
    constexpr std::size_t Node = 100;  // bytes that an entry takes beside its texts
    std::size_t bytes = 0;
    for (const auto* names : {&room.Stayed, &room.SentAway})
        for (const auto& [account, address] : *names) bytes += Node + account.size() + address.size();
    return bytes;
}

void RelayRooms::Kick(RelayGuest& guest, std::uint32_t id) {
    RelayRoom& room = *guest.Room;
    if (room.Master != guest.Id) throw std::invalid_argument("only the master may kick");
    // Friends may choose who is in their room, except during a race.
    const bool isMatchOrChat = room.Data[RoomWords::IsRanked].AsBool(true);  // a chat lacks this field
    if (isMatchOrChat || room.IsRacing()) throw std::invalid_argument("nobody is kicked here");
    const auto kicked = std::ranges::find(room.Members, id, &RelayGuest::Id);
    if (kicked == room.Members.end() || *kicked == &guest) return;
    RelayGuest& member = **kicked;
    const std::size_t heldWithoutNames = room.Held - MemoryOfNames(room);
    // IsShutOut must know which players were in the room when this one was sent away.
    for (const RelayGuest* each : room.Members) room.Stayed.emplace(each->Account, each->Address);
    room.Stayed.erase({member.Account, member.Address});
    room.SentAway.emplace(member.Account, member.Address);
    SetHeld(room.Home, room.Held, heldWithoutNames + MemoryOfNames(room));
    SendAway(member, Refusals::Kicked);
}

void RelayRooms::MemberChange::Correct(const char* field) {
    News.Remove(field);  // the member may have sent it several times, and Set would replace only the first
    News.Set(field, Json::Array({Data[field]}));  // in a change, a new value stands in an array
}

RelayRooms::MemberChange RelayRooms::CheckedChange(RelayGuest& guest, std::uint32_t id, const Json& data,
                                                   const Json& delta) {
    RelayRoom& room = *guest.Room;
    const bool isBot = id != guest.Id;
    const double now = Clock();
    MemberChange change{Changed(data, delta), delta};
    CheckMember(change.Data);
    if (!RelayRace::CanTell(room, id, change.Data, delta, now, _playersMayEndRaces))
        throw std::invalid_argument("times that can't be");
    if (!isBot && delta.Has("User")) {
        const bool isRenamed = TellApart(room, guest, change.Data);
        if (isRenamed) change.Correct("User");
    }
    if (!delta.Has(MemberWords::TotalTime)) return change;
    // The car has finished. Its game may claim too short a time, so TakeTime returns the time that counts.
    const double claimed = change.Data[MemberWords::TotalTime].AsNumber();
    const double earliestFinish = guest.News.HeardUntil(now);       // an earlier finish would have been told already
    const std::string playersAddress = isBot ? "" : guest.Address;  // a bot has none
    const double counted = RelayRace::TakeTime(room, id, claimed, earliestFinish, playersAddress);
    if (counted > 0) {  // 0 outside races
        change.Data.Set(MemberWords::TotalTime, counted);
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
    // A bot's data belongs to the room.
    const std::string& home = isBot ? room.Home : guest.Address;
    std::size_t& held = isBot ? room.Held : guest.Held;
    const std::size_t before = MemoryOf(data), after = MemoryOf(change.Data);
    if (!MayHold(home, before, after)) throw std::invalid_argument("too much data from one address");
    SetHeld(home, held, held - before + after);
    data = std::move(change.Data);
    if (change.News.Size() == 0) return;
    TellOthers(room, guest, FramedRecord(Record(id, change.News.Text(), isBot)));
    Referee(room);
}

void RelayRooms::ChangeRoom(RelayGuest& guest, const Json& delta) {
    // The member who opens a room chooses these fields. Nobody may change them later.
    static constexpr const char* ChosenAtOpening[] = {RoomWords::IsRanked, RoomWords::MaxPlayers};
    RelayRoom& room = *guest.Room;
    if (room.Master != guest.Id) throw std::invalid_argument("only the master changes the room's data");
    const auto isChanged = [&](const char* key) { return delta.Has(key); };
    const bool isTrackFixed = room.Data[RoomWords::IsRanked].AsBool() || room.IsRacing();
    const bool changesFixedTrack = isTrackFixed && isChanged(RoomWords::TrackId);
    if (changesFixedTrack || std::ranges::any_of(ChosenAtOpening, isChanged) ||
        std::ranges::any_of(DecidedHere, isChanged))
        throw std::invalid_argument("a change of the race");
    Json changed = Changed(room.Data, delta);
    if (!MayHold(room.Home, MemoryOf(room.Data), MemoryOf(changed)))
        throw std::invalid_argument("too much data from one address");
    SetData(room, std::move(changed));
    if (delta.Size() > 0) TellOthers(room, guest, Framed(Json::Object({{"RoomData", delta}})));
}

// What the relay reads of a packet that one game sends to the others.
struct Beginning {
    std::uint32_t Id = 0;                  // of the car that the packet is about
    std::optional<engine::Vector3> Place;  // where that car is now, if the packet tells it
};

static Beginning Read(const vexa::PacketStream::Packet& packet) {
    // Only the beginning of the text is decoded: 44 letters hold the 32 bytes up to the end of the car's place.
    constexpr std::size_t Letters = 44, ForPlace = 32;
    const auto bytes = Message::Decompress(packet.Text.substr(0, Letters));
    // The id takes eight bytes in news of a killed car, and four in others.
    const bool isKill = packet.Type == Message::CarKilled;
    const bool hasId = bytes && bytes->size() >= (isKill ? sizeof(std::int64_t) : sizeof(std::uint32_t));
    if (!hasId) return {};  // Forward refuses the packet, since no car has the id 0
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

// Keeps a line of a chat for members that come later. When there are too many lines, the address with the most lines
// loses its oldest line. So nobody can crowd out what others have written.
static void Remember(RelayRoom& room, const RelayGuest& writer, const std::string& text) {
    constexpr std::size_t MostLines = 30, LongestLine = 2048;  // lines; bytes
    if (text.size() > LongestLine) return;
    room.Log.push_back({writer.Address, writer.Name(), text, RelayRole::Clock()});
    if (room.Log.size() <= MostLines) return;
    const auto linesOfAddress = [&](const RelayRoom::Line& line) {
        return std::ranges::count(room.Log, line.Address, &RelayRoom::Line::Address);
    };
    room.Log.erase(std::ranges::max_element(room.Log, {}, linesOfAddress));
}

void RelayRooms::Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    if (!guest.Room) return;
    RelayRoom& room = *guest.Room;
    const Beginning told = Read(packet);
    // Packets about other things begin with letters. Read as an id, letters give a higher number than any car has.
    const bool isAboutCar = told.Id <= _lastId;
    if (isAboutCar && told.Id != guest.Id) {
        const bool isBot = std::ranges::count(room.Bots, told.Id, &RelayBot::Id) > 0;
        if (!isBot) throw std::invalid_argument("it is about somebody else's car");
        // Old news, from when he was the master. It doesn't count as a fault: many faults would close his link.
        if (room.Master != guest.Id) return;
    }
    if (isAboutCar && told.Place) {
        if (!RelayRace::MayDrive(room, Clock())) return;
        RelayRace::NotePlace(room, told.Id, *told.Place, Clock());
    }
    std::string framed(packet.Text);
    framed += static_cast<char>(packet.Type);
    if (packet.Type == Message::RelayPacket && room.Data[RoomWords::KeepOfflineLog].AsBool())
        Remember(room, guest, framed);
    TellOthers(room, guest, framed);
}

void RelayRooms::Tick() {
    std::vector<RelayGuest*> late;
    for (const auto& [name, room] : _rooms)
        for (RelayGuest* member : room->Members)
            if (RelayRace::IsLate(*room, *member, Clock())) late.push_back(member);
    for (RelayGuest* member : late) SendAway(*member, Refusals::Late);
    for (const auto& [name, room] : _rooms) RefereeUnasked(*room);
}

// RelayLink counts only the bytes that answer a packet. No packet leads to this, so its bytes are counted here.
void RelayRooms::RefereeUnasked(RelayRoom& room) {
    const auto home = Homes->All.find(room.Home);
    if (home == Homes->All.end() || IsThisMachine(room.Home)) return Referee(room);  // no connection can fill up
    HomeLine& line = home->second.Line;
    const bool isOnlyHome =
        std::ranges::all_of(room.Members, [&](const RelayGuest* member) { return member->Address == room.Home; });
    if (isOnlyHome && line.IsFull(Clock())) return;  // the members wait until their connection is free
    const std::size_t sentBefore = BytesSent;
    Referee(room);
    line.CountSent(BytesSent - sentBefore, Clock());
}

void RelayRooms::Referee(RelayRoom& room) {
    while (RelayRace::WantsBot(room, Clock())) AddBot(room);
    // A master who lets his bots stand, or who sleeps while his friends drive, is replaced.
    if (const RelayGuest* next = RelayRace::NextMaster(room, Clock())) {
        room.Course.BotsLeftBy = room.Master;
        room.Course.BotsMoved = Clock();  // gives the new master time to move them
        MakeMaster(room, *next);
        // Games learn of a new master only by the news that a member has left. Here nobody has: no member has the id 0.
        TellAll(room, Framed(Json::Object({{"ClientLeft", 0}, {"MasterID", Id(room.Master)}})));
    }
    Json::Members decided = RelayRace::Decide(room, Clock());
    const auto isKnown = [&](const auto& field) { return room.Data[field.first] == field.second; };
    const bool isAnythingNew = !std::ranges::all_of(decided, isKnown);
    if (!isAnythingNew) return;
    Json changed = room.Data;
    for (auto& [name, value] : decided) changed.Set(name, std::move(value));
    const Json delta = JsonDelta::Diff(room.Data, changed);
    SetData(room, std::move(changed));
    TellAll(room, Framed(Json::Object({{"RoomData", delta}})));
}

void RelayRooms::AddBot(RelayRoom& room) {
    // A bot is a changed copy of the weakest member. Unusually large data isn't copied: hundreds of rooms may want bots
    // at the same moment, and all races would wait.
    constexpr std::size_t LargestModel = 16 << 10;  // bytes; a player's data is usually half as large
    static const Json nothing;
    const RelayGuest& weakest = RelayRace::Weakest(room);
    const Json& model = weakest.Held <= LargestModel ? weakest.ClientData : nothing;
    const std::uint32_t id = ++_lastId;
    const RelayBot& bot = room.Bots.emplace_back(id, RelayRace::MakeBot(room, id, model));
    SetHeld(room.Home, room.Held, room.Held + MemoryOf(bot.ClientData));
    TellAll(room, FramedRecord(Record(bot)));
}

void RelayRooms::ListRooms(RelayGuest& guest) const {
    constexpr std::size_t MostListed = 200;  // rooms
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
