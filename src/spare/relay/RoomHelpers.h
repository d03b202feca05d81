#pragma once

#include "relay/room/Room.h"

namespace vexa::relay {

// The number and the object's name, for a log.
std::string ToString(const PlayerItem& item);

// When a member leaves, these give what he has placed in the world to another one.
void MoveItem(PlayerItem& item, Player& newOwner);
void MoveItemToMaster(const Room& room, PlayerItem& item);
// Moves all but his car.
void MoveItemsToMaster(const Room& room, Player& player);

// True when each member's data says yes under that key. Ghosts, which are recorded drives, aren't asked.
bool CheckBooleanOnPlayers(const Room& room, std::string_view key);
// True when there are at least two members, all want to race, and nobody's data still holds the time of a race.
bool IsAllReady(const Room& room);
// Ghosts don't count.
bool HasAnyoneFinished(const Room& room);

}  // namespace vexa::relay
