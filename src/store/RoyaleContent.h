#pragma once

#include "store/CrateContent.h"

namespace vexa {

// The rows of a crate whose cards are drawn by how rare they are.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest);
int CardsInRoyale(const ChestAssetData& chest);

}  // namespace vexa
