#pragma once

#include "relay/room/Room.h"

namespace vexa::relay {

// Its number and its object, for a log.
std::string ToString(const PlayerItem& item);

// Give what a member has placed in the world to another member, when he himself leaves.
void MoveItem(PlayerItem& item, Player& newOwner);
void MoveItemToMaster(const Room& room, PlayerItem& item);
// Moves all but his car.
void MoveItemsToMaster(const Room& room, Player& player);

// True when each member's data says yes under that key. Ghosts aren't asked.
bool CheckBooleanOnPlayers(const Room& room, std::string_view key);
// True when there are at least two members, all want to race, and nobody's data still holds the time of a race.
bool IsAllReady(const Room& room);
// Ghosts don't count.
bool HasAnyoneFinished(const Room& room);

}  // namespace vexa::relay
