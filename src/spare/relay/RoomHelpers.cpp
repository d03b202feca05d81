#include "spare/relay/RoomHelpers.h"

#include <algorithm>

#include "protocol/relay/RoomWords.h"

namespace vexa::relay {

std::string ToString(const PlayerItem& item) {
    return std::to_string(item.ItemId) + " = " + (item.Item ? item.Item->Name : "NULL");
}

void MoveItem(PlayerItem& item, Player& newOwner) {
    Player& owner = *item.Owner;
    if (&owner == &newOwner) return;
    const std::int64_t id = item.ItemId;
    Log("Move item " + std::to_string(id) + " from player " + std::to_string(owner.ID) + " to " +
        std::to_string(newOwner.ID));
    item.Owner = &newOwner;
    newOwner.PlayerItems.insert_or_assign(id, std::move(item));
    owner.PlayerItems.erase(id);
}

void MoveItemToMaster(const Room& room, PlayerItem& item) {
    const Room::Member master = room.Master();
    if (master && item.Owner != master.get()) MoveItem(item, *master);
}

void MoveItemsToMaster(const Room& room, Player& player) {
    const Room::Member master = room.Master();
    if (!master || master.get() == &player) return;
    for (auto item = player.PlayerItems.begin(); item != player.PlayerItems.end();) {
        const auto next = std::next(item);  // a moved item leaves this list
        // The master has a car of his own. All cars have the same id, so a second one would replace it.
        const bool isCar = item->first == PlayerItem::CarId;
        const Object* object = item->second.Item;  // null when it is gone from the world
        if (!isCar && object) MoveItem(item->second, *master);
        item = next;
    }
}

// In this file, a ghost is a member whose car only replays a recorded drive.

bool CheckBooleanOnPlayers(const Room& room, std::string_view key) {
    return std::ranges::all_of(
        room.Clients, [=](const Room::Member& member) { return member->IsGhost || member->ClientData[key].AsBool(); });
}

bool HasAnyoneFinished(const Room& room) {
    return std::ranges::any_of(
        room.Clients, [&](const Room::Member& member) { return !member->IsGhost && room.HasPlayerFinished(*member); });
}

// For a room of friends, in which there are no ghosts.
bool IsAllReady(const Room& room) {
    if (room.Clients.size() < 2) return false;
    return std::ranges::all_of(room.Clients, [](const Room::Member& member) {
        // His time of the last race is removed when he comes back from it.
        const bool isBack = !member->ClientData.Has(MemberWords::TotalTime);
        return isBack && member->ClientData[MemberWords::WantsToRace].AsBool();
    });
}

}  // namespace vexa::relay
