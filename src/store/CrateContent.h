#pragma once

#include <string>
#include <vector>

#include "gamedata/ChestAssetData.h"

namespace vexa {

// One line in the list of what a crate may hold.
struct ChestContentRow {
    Sprite Icon;
    std::string Amount;  // "2 - 3", or "2 - 3 (40%)" when there is only a chance of it
};
std::vector<ChestContentRow> ContentOf(const ChestAssetData& chest);
// How many cards the crate holds in all, as in "68 - 96 cards". `term` is the translation key of the word "cards".
std::string CardsIn(const ChestAssetData& chest, std::string_view term);

}  // namespace vexa
