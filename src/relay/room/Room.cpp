#include "relay/room/Room.h"

#include <algorithm>

#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/RoomWords.h"
#include "relay/link/NetUtils.h"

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
    const bool isNew = !HasJoinedRoom || name != Name;
    Log("Parse room:" + snapshot.Text());
    Reset();
    MasterClientID = ReadId(snapshot["MasterClientID"]);
    Name = name;
    RoomData = JsonDelta::Patch(RoomData, snapshot["RoomData"]);
    constexpr bool IsRoomInit = true;
    for (const auto& [id, record] : snapshot["Clients"].Fields())
        if (!ParseClient(record, me, IsRoomInit)) LogError("Client was not found!");
    HasJoinedRoom = true;
    if (isNew) _joinedAt = RelayServerClientNetUtils::TimestampSeconds();
    OnJoinedRoom();
}

Room::Member Room::ParseClient(const Json& record, const Member& me, bool isRoomInit) {
    const std::uint32_t id = ReadId(record["ID"]);
    const Json& delta = record["ClientData"];
    if (delta.IsObject() && delta.Size() == 0) return nullptr;  // damaged: each member tells at least his name

    Member member = GetPlayer(id, OnlyPresent);
    const bool isNew = !member;
    if (isNew) {
        member = me->ID == id ? me : std::make_shared<Player>(id);
        member->Room = weak_from_this();
    }
    // The local member's data is set on this device alone.
    if (!member->IsMe) {
        const bool wasBot = std::exchange(member->IsBot, record["IsBot"].AsBool());
        if (isRoomInit)
            member->TakeDelta(delta);
        else
            SetClientData(*member, delta);
        const bool isNewBot = !wasBot && member->IsBot;
        if (isNewBot && me->IsMaster()) {
            // OnBotAdopted sends this change to the others. Nobody reads the value yet.
            member->ClientData.Set("skillRating", RelayServerClientNetUtils::Random().Range(100, 1000));
            OnBotAdopted();
        }
    }
    if (isNew) {
        Clients.push_back(member);
        if (!isRoomInit) OnPlayerJoined(*member);
    }
    return member;
}

void Room::ParseClientLeft(const Json& message) {
    const Member member = GetPlayer(ReadId(message["ClientLeft"]), AlsoDisconnected);
    if (message.Has("MasterID") && ReadId(message["MasterID"]) != MasterClientID) {
        MasterClientID = ReadId(message["MasterID"]);
        OnMasterChanged(Master().get());
    }
    if (!member || std::erase(Clients, member) == 0) return;
    DisconnectedClients.push_back(member);
    // Only the last to leave matter: they were in the race. Before the race, others may come and go without end.
    constexpr std::size_t MostRemembered = 50;
    if (DisconnectedClients.size() > MostRemembered) DisconnectedClients.erase(DisconnectedClients.begin());
    OnPlayerLeft(*member);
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
    for (const auto* members : {&Clients, &DisconnectedClients}) {
        if (members == &DisconnectedClients && !includeDisconnected) break;
        if (const auto found = std::ranges::find_if(*members, condition); found != members->end()) return *found;
    }
    return nullptr;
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
    const Json::List& order = RoomData[RoomWords::SpawnOrder].Items();
    return std::ranges::find(order, Json(static_cast<std::int64_t>(player.ID))) != order.end();
}

// Without ghosts: they only replay a drive.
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
    std::vector<Member> order, others;
    for (const Json& id : RoomData[RoomWords::CameIn].Items())
        if (const Member member = GetPlayer(ReadId(id), AlsoDisconnected)) order.push_back(member);
    for (const Member& member : Everyone())
        if (HasPlayerFinished(*member) && std::ranges::find(order, member) == order.end()) others.push_back(member);
    std::ranges::sort(others, {}, [](const Member& member) { return std::pair(member->TotalTime(), member->ID); });
    order.insert(order.end(), others.begin(), others.end());
    return order;
}

Json Room::GetResults() const {
    constexpr double NotFinished = -1;
    Json results = Json::Array();
    for (const Member& member : Everyone())
        if (!member->IsGhost)
            results.Add(
                Json::Object({{"ClientID", static_cast<std::int64_t>(member->ID)},
                              {"TotalTime", member->ClientData[MemberWords::TotalTime].AsNumber(NotFinished)}}));
    return results;
}

PlayerItem* Room::GetItem(std::int64_t itemId) const {
    for (const Member& member : Clients)
        if (const auto item = member->PlayerItems.find(itemId); item != member->PlayerItems.end()) return &item->second;
    return nullptr;
}

}  // namespace vexa::relay
