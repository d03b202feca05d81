#pragma once

#include "store/crates/ChestBuyout.h"

namespace vexa {

// What a crate may hold whose cards are drawn by how rare they are; empty for others.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest);

}  // namespace vexa
