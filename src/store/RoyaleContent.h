#pragma once

#include "store/CrateContent.h"

namespace vexa {

// What the shop lists of a crate whose cards are drawn by rarity: a row for each rarity, and one for coins.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest);
int CardsInRoyale(const ChestAssetData& chest);

}  // namespace vexa
