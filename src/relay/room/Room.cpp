#include "relay/room/Room.h"

#include <algorithm>

#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/RoomWords.h"
#include "relay/link/NetUtils.h"

// The members of a room are people, bots and ghosts. One of the people is the room's master: his device drives the
// bots. A ghost is a car that replays a drive; there are some only in rooms without a relay.
//
// What the room and its members tell is JSON. The relay sends only what has changed in it: a delta.
namespace vexa::relay {

static std::uint32_t ReadId(const Json& id) { return static_cast<std::uint32_t>(id.AsInt()); }

void Room::Reset() {
    Clients.clear();
    DisconnectedClients.clear();
    RoomData = Json::Object();
    HasJoinedRoom = isOfflineRoom = false;
}

void Room::Parse(const Json& snapshot, const Member& me) {
    const std::string& name = snapshot["Name"].AsString();
    const bool isNewRoom = !HasJoinedRoom || name != Name;
    Log("Parse room:" + snapshot.Text());
    Reset();
    MasterClientID = ReadId(snapshot["MasterClientID"]);
    Name = name;
    RoomData = JsonDelta::Patch(RoomData, snapshot["RoomData"]);
    constexpr bool IsRoomInit = true;
    for (const auto& [id, record] : snapshot["Clients"].Fields()) {
        const bool isDamaged = !ParseClient(record, me, IsRoomInit);
        if (isDamaged) LogError("Client was not found!");
    }
    HasJoinedRoom = true;
    if (isNewRoom) _joinedAt = RelayServerClientNetUtils::TimestampSeconds();
    OnJoinedRoom();
}

Room::Member Room::ParseClient(const Json& record, const Member& me, bool isRoomInit) {
    const Json& delta = record["ClientData"];
    // A delta is null when nothing has changed. It is never an empty object, unless the record is damaged.
    const bool isDamaged = delta.IsObject() && delta.Size() == 0;
    if (isDamaged) return nullptr;

    const std::uint32_t id = ReadId(record["ID"]);
    Member member = GetPlayer(id, OnlyPresent);  // a member who comes back has another id
    const bool isNew = !member;
    if (isNew) {
        member = me->ID == id ? me : std::make_shared<Player>(id);
        member->Room = weak_from_this();
    }
    // Only this device changes the local member's data, so the relay's copy of it brings nothing new.
    if (!member->IsMe) TakeRecord(*member, record, *me, isRoomInit);
    if (isNew) {
        Clients.push_back(member);
        if (!isRoomInit) OnPlayerJoined(*member);
    }
    return member;
}

void Room::TakeRecord(Player& other, const Json& record, const Player& me, bool isRoomInit) {
    const bool wasBot = other.IsBot;
    other.IsBot = record["IsBot"].AsBool();
    if (isRoomInit)
        other.TakeDelta(record["ClientData"]);
    else
        SetClientData(other, record["ClientData"]);
    const bool isNewBot = other.IsBot && !wasBot;
    if (isNewBot && me.IsMaster()) {
        // The other members get this rating with the next change of the bot's data. Nobody reads it yet.
        other.ClientData.Set("skillRating", RelayServerClientNetUtils::Random().Range(100, 1000));
        OnBotAdopted();
    }
}

void Room::ParseClientLeft(const Json& message) {
    if (message.Has("MasterID") && ReadId(message["MasterID"]) != MasterClientID) {
        MasterClientID = ReadId(message["MasterID"]);
        OnMasterChanged(Master().get());
    }
    const Member leaver = GetPlayer(ReadId(message["ClientLeft"]), OnlyPresent);
    if (!leaver) return;
    std::erase(Clients, leaver);
    DisconnectedClients.push_back(leaver);
    // Members who leave during a race must be remembered, as they still have a place in its results. But before a race
    // any number of people may come and go, so only the latest are kept.
    constexpr std::size_t MostRemembered = 50;
    if (DisconnectedClients.size() > MostRemembered) DisconnectedClients.erase(DisconnectedClients.begin());
    OnPlayerLeft(*leaver);
}

void Room::SetRoomData(const Json& delta) {
    if (delta.IsNull()) return;
    RoomData = JsonDelta::Patch(RoomData, delta);
    Log("set room data: " + RoomData.Text() + "\ndiff:" + delta.Text());
    const std::uint32_t master = RoomData.Has("MasterClientID") ? ReadId(RoomData["MasterClientID"]) : MasterClientID;
    if (master != MasterClientID) {
        Log("Room::SetRoomData(): Detected new master, changed from " + std::to_string(MasterClientID) + " to " +
            std::to_string(master));
        MasterClientID = master;
        OnMasterChanged(Master().get());
    }
    OnRoomDataChanged();
}

void Room::SetClientData(Player& player, const Json& delta) {
    if (delta.IsNull()) return;
    player.TakeDelta(delta);
    OnPlayerDataChanged(player);
}

std::vector<Room::Member> Room::Everyone() const {
    std::vector<Member> all = Clients;
    all.insert(all.end(), DisconnectedClients.begin(), DisconnectedClients.end());
    return all;
}

template <class Condition>
Room::Member Room::Find(bool includeDisconnected, const Condition& condition) const {
    const auto present = std::ranges::find_if(Clients, condition);
    if (present != Clients.end()) return *present;
    if (!includeDisconnected) return nullptr;
    const auto gone = std::ranges::find_if(DisconnectedClients, condition);
    return gone == DisconnectedClients.end() ? nullptr : *gone;
}

Room::Member Room::GetPlayer(std::uint32_t id, bool includeDisconnected) const {
    return Find(includeDisconnected, [&](const Member& member) { return member->ID == id; });
}
Room::Member Room::GetUser(int id, bool includeDisconnected) const {
    return Find(includeDisconnected, [&](const Member& member) { return member->UserId() == id; });
}
Room::Member Room::GetUserByName(const std::string& name, bool includeDisconnected) const {
    return Find(includeDisconnected, [&](const Member& member) { return member->Username() == name; });
}

double Room::TimeInRoom() const {
    return HasJoinedRoom ? RelayServerClientNetUtils::TimestampSeconds() - _joinedAt : 0;
}

int Room::BotCount() const {
    return static_cast<int>(std::ranges::count_if(Clients, [](const Member& member) { return member->IsBot; }));
}

bool Room::HasPlace(const Player& player) const {
    const Json::List& idsOnGrid = RoomData[RoomWords::SpawnOrder].Items();
    return std::ranges::count(idsOnGrid, Json(static_cast<std::int64_t>(player.ID))) > 0;
}

bool Room::HasAllPlayersFinished() const {
    return std::ranges::all_of(Clients,
                               [&](const Member& member) { return member->IsGhost || HasPlayerFinished(*member); });
}

int Room::GetPlacement(const Player& player) const {
    std::vector<Member> all = Everyone();
    if (!HasPlayerFinished(player)) return static_cast<int>(all.size()) - 1;  // the last place, counted from 0
    std::ranges::stable_sort(all, [](const Member& a, const Member& b) { return Player::CompareTimes(*a, *b); });
    return static_cast<int>(std::ranges::find(all, &player, &Member::get) - all.begin());
}

std::vector<Room::Member> Room::Finishers() const {
    // First come the cars that have a place from the relay. The relay gives a finished car its place as soon as no
    // other car can still be placed before it.
    std::vector<Member> finishers;
    for (const Json& id : RoomData[RoomWords::CameIn].Items())
        if (const Member member = GetPlayer(ReadId(id), AlsoDisconnected)) finishers.push_back(member);
    // Then come the cars that have finished, but have no place from the relay yet, in the order of their times.
    std::vector<Member> unplaced;
    for (const Member& member : Everyone()) {
        const bool isPlaced = std::ranges::count(finishers, member) > 0;
        if (HasPlayerFinished(*member) && !isPlaced) unplaced.push_back(member);
    }
    std::ranges::sort(unplaced, {}, [](const Member& member) { return std::pair(member->TotalTime(), member->ID); });
    finishers.insert(finishers.end(), unplaced.begin(), unplaced.end());
    return finishers;
}

Json Room::GetResults() const {
    constexpr double NoTime = -1;  // for a member who has no time in this race
    Json results = Json::Array();
    for (const Member& member : Everyone()) {
        if (member->IsGhost) continue;
        const double time = member->ClientData[MemberWords::TotalTime].AsNumber(NoTime);
        results.Add(Json::Object({{"ClientID", static_cast<std::int64_t>(member->ID)}, {"TotalTime", time}}));
    }
    return results;
}

PlayerItem* Room::GetItem(std::int64_t itemId) const {
    for (const Member& member : Clients) {
        const auto item = member->PlayerItems.find(itemId);
        if (item != member->PlayerItems.end()) return &item->second;
    }
    return nullptr;
}

}  // namespace vexa::relay
