#pragma once

#include "store/CrateContent.h"

namespace vexa {

// The rows in which the shop lists the content of a chest whose DropLogic is Royale or RoyaleScalable: one for each
// rarity above Common, and one for coins.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest);
// The number of all cards that the shop promises for such a chest.
int CardsInRoyale(const ChestAssetData& chest);

}  // namespace vexa
