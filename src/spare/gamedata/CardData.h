#pragma once

#include <filesystem>

#include "gamedata/CardAssetData.h"

namespace vexa {

// A card described without an asset of the catalog. Unlike those it is held back by trophies.
struct CardData : CardAssetData {
    bool IsUnlocked() const;
};

// A row of a table of card values, as designers export it.
struct ImportCardData {
    std::string Id, Type, Rarity;
    float MaxLevel = 0, IncreasePerLevel = 0;
    float SpeedBase = 0, AccelerationBase = 0, HandlingBase = 0, BoostBase = 0;

    // Comma-separated, with a header line. Throws std::runtime_error for a damaged row.
    static std::vector<ImportCardData> FromFile(const std::filesystem::path& file);
    static ImportCardData FromValues(const std::vector<std::string>& fields);
};

}  // namespace vexa
