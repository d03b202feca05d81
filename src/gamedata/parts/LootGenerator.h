#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Tables of car parts by rarity and tier. The game's crates drop cards instead; only a test page draws from these
// tables.
//
// Each quality of parts has three tiers. The true tier counts the tiers of all qualities in a row. It is 1 for the
// lowest tier of the worst quality.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// Returns a weight for each of the true tiers 1 to 5. The higher the weight, the more often a player of
// `playerTrueTier` gets parts of that tier.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Makes the master table anew, for a player of that tier.
void GenerateCarPartTableTESTING(int playerTrueTier);
// Draws `count` parts from the master table and returns a table as text: it has a line for each tier and a column for
// each quality, and says how many such parts were drawn. Throws std::runtime_error when there is no master table.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
