#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Tables of car parts by rarity and tier. Crates drop cards instead: what the game needs of it tries how parts drop.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// Weights of the true tiers from 1 on, for a player of such a tier.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Becomes the master table.
void GenerateCarPartTableTESTING(int playerTrueTier);
// How many parts of each tier (a line each) and quality so many draws give. Throws std::runtime_error without a
// master table.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
