#pragma once

#include <memory>

namespace vexa {

class StateLootModule;
struct InventoryCardData;

// Opens the page of a card that lies on the loot screen, above it; the way back leads to the other cards. Nothing
// happens where there is no such page, or when the loot screen was opened from it.
void GoToCardInfo(StateLootModule& loot, std::shared_ptr<InventoryCardData> card);

}  // namespace vexa
