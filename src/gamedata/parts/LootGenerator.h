#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Tables of car parts by rarity and tier. The game's crates drop cards instead; only a test page draws from these
// tables.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// Returns how likely a dropped part is to have the true tier 1, 2 and so on, as a list of weights, for a player of
// `playerTrueTier`. Each quality of parts has a few tiers. True tiers number the tiers of all qualities in one row,
// from the lowest tier of the worst quality to the highest tier of the best.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Makes the master table anew, for a player of that tier.
void GenerateCarPartTableTESTING(int playerTrueTier);
// Draws `count` parts from the master table and returns a table as text: it has a line for each tier and a column for
// each quality, and says how many such parts were drawn. Throws std::runtime_error when there is no master table.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
