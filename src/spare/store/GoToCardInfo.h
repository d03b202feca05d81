#pragma once

#include <memory>

namespace vexa {

class StateLootModule;
struct InventoryCardData;

// Opens the page of a card that the loot screen shows. The way back leads to the loot screen again. Nothing happens in
// a scene without a card page, or when the loot screen was itself opened from the card page.
void GoToCardInfo(StateLootModule& loot, std::shared_ptr<InventoryCardData> card);

}  // namespace vexa
