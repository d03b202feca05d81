#pragma once

#include <string>
#include <vector>

#include "gamedata/ChestAssetData.h"

namespace vexa {

// A line of what a crate may hold.
struct ChestContentRow {
    Sprite Icon;
    std::string Amount;  // "2 - 3", with the chance unless it is certain
};
std::vector<ChestContentRow> ContentOf(const ChestAssetData& chest);
// The number of all cards in the crate: "68 - 96 cards". `term` is the key of the text behind the number.
std::string CardsIn(const ChestAssetData& chest, std::string_view term);

}  // namespace vexa
