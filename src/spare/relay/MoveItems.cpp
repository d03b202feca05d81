/*
 * Hands a player's items to the room's master. The car stays behind, as do items whose object is
 * null, and nothing happens when there is no master or the player is the master.
 */
#include "spare/relay/MoveItems.h"

namespace vexa::relay {

void MoveItemsToMaster(const Room& room, Player& player) {
    const Room::Member master = room.Master();
    if (!master || master.get() == &player) return;
    for (auto item = player.PlayerItems.begin(); item != player.PlayerItems.end();) {
        // Taken before the erase below, which makes `item` invalid.
        const auto next = std::next(item);
        if (item->first != PlayerItem::CarId && item->second.Item) {
            Log("Move item " + std::to_string(item->first) + " from player " + std::to_string(player.ID) + " to " +
                std::to_string(master->ID));
            item->second.Owner = master.get();
            master->PlayerItems.insert_or_assign(item->first, std::move(item->second));
            player.PlayerItems.erase(item);
        }
        item = next;
    }
}

}  // namespace vexa::relay
