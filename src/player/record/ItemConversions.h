#pragma once

#include "gamedata/ChestAssetData.h"
#include "gamedata/InventoryCardData.h"

namespace vexa {

// What a chest gave, as a stack that the player can own. It starts at level 1.
std::shared_ptr<InventoryCardData> ConvertToInventoryStack(const DropCardStack& stack);

}  // namespace vexa
