#pragma once

#include "player/record/PlayerDataParser.h"

namespace vexa {

// Turns a list of chests into compact texts, and back. The player's record doesn't need this: it keeps only one chest
// as such a text, the free one.
struct ChestTexts {
    static std::vector<std::string> CompressLootChests(const std::vector<LootChestData>& chests) {
        std::vector<std::string> texts;
        for (const LootChestData& chest : chests) texts.push_back(PlayerDataParser().CompressLootChestData(chest));
        return texts;
    }
    // Throws for a chest whose numbers can't be read.
    static std::vector<LootChestData> ParseLootBoxDataArray(const std::vector<std::string>& texts) {
        std::vector<LootChestData> chests;
        for (const std::string& text : texts) chests.push_back(PlayerDataParser().ParseLootChestData(text));
        return chests;
    }
};

}  // namespace vexa
