#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Tables of car parts by rarity and tier. The game's crates drop cards instead; only a test page draws from these
// tables.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// Weights of the true tiers from 1 on, for a player of such a tier. True tiers are counted through all qualities.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Makes the master table anew, for a player of that tier.
void GenerateCarPartTableTESTING(int playerTrueTier);
// Draws `count` parts and returns how many came of each tier (a line each) and quality. Throws std::runtime_error
// without a master table.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
