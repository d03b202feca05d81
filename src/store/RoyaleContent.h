#pragma once

#include "store/CrateContent.h"

namespace vexa {

// The rows in which the shop lists what a Royale or a scalable crate may hold: one for each rarity of cards, and one
// for coins.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest);
// The number of all cards that the shop promises for such a crate.
int CardsInRoyale(const ChestAssetData& chest);

}  // namespace vexa
