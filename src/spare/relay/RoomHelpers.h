#pragma once

#include "relay/room/Room.h"

namespace vexa::relay {

// Its number and its object, for a log.
std::string ToString(const PlayerItem& item);

// The things of a member that left go on with others.
void MoveItem(PlayerItem& item, Player& newOwner);
void MoveItemToMaster(const Room& room, PlayerItem& item);
// All but his car.
void MoveItemsToMaster(const Room& room, Player& player);

// Each member has said yes to it; ghosts needn't.
bool CheckBooleanOnPlayers(const Room& room, std::string_view key);
// At least two are there, and nobody comes from a race.
bool IsAllReady(const Room& room);
// Ghosts don't count.
bool HasAnyoneFinished(const Room& room);

}  // namespace vexa::relay
