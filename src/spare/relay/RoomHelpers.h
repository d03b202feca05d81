#pragma once

#include "relay/room/Room.h"

namespace vexa::relay {

// The number and the object's name, for a log.
std::string ToString(const PlayerItem& item);

// An item is an object in the world that belongs to a member: his car, or something that he has placed there. When he
// leaves, these functions give his items to another member.
void MoveItem(PlayerItem& item, Player& newOwner);
void MoveItemToMaster(const Room& room, PlayerItem& item);
// Gives all items of `player` to the room's master, except the player's car.
void MoveItemsToMaster(const Room& room, Player& player);

// True when each member's data says yes under that key. Ghosts, which are recorded drives, aren't asked.
bool CheckBooleanOnPlayers(const Room& room, std::string_view key);
// True when there are at least two members, all of them want to race, and all are back from the last race. A member who
// isn't back yet still has his time of that race in his data.
bool IsAllReady(const Room& room);
// True when at least one member has finished the race. Ghosts don't count.
bool HasAnyoneFinished(const Room& room);

}  // namespace vexa::relay
