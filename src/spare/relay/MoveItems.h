#pragma once

#include "relay/room/Room.h"

namespace vexa::relay {

// Who left can't move his things; the master goes on with them. His car stays his.
void MoveItemsToMaster(const Room& room, Player& player);

}  // namespace vexa::relay
