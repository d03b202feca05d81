#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Tables of car parts by rarity and tier. The game's crates drop cards instead; only a test page draws from these
// tables.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// The weight of each true tier, from 1 on, when parts drop for a player of `playerTrueTier`. True tiers count on
// through the qualities: the lowest of one quality follows the highest of the quality before.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Makes the master table anew, for a player of that tier.
void GenerateCarPartTableTESTING(int playerTrueTier);
// Draws `count` parts and returns how many came of each tier (a line each) and quality. Throws std::runtime_error
// without a master table.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
