#pragma once

#include <array>

#include "gamedata/parts/CarPartTables.h"

namespace vexa {

// Draws car parts at random, for a test page. The game's crates don't use this: they drop cards.
//
// Besides its rarity, a part has a quality, such as iron or steel. Each quality has three tiers. A part's true tier is
// a single number for both: 0 to 2 are the tiers of the worst quality, 3 to 5 those of the next one, and so on. Only
// parts of the true tiers 1 to 5 are drawn here.
namespace [[deprecated("Legacy drop generator class, use DropGenerator instead")]] LootGenerator {

// All parts that can be drawn. Null until GenerateCarPartTableTESTING is called.
inline std::shared_ptr<RGMTable> MasterCarPartDropTable;
inline constexpr std::array<double, RarityCount> DefaultRarityWeights = {70, 20, 7, 2};

// Returns a weight for each of the true tiers 1 to 5. The higher the weight, the more often the player gets parts of
// that tier. He gets parts of the tier `playerTrueTier` most often.
std::vector<int> GetTierDropWeightsFromTable(int playerTrueTier);
// Fills MasterCarPartDropTable anew, with these weights.
void GenerateCarPartTableTESTING(int playerTrueTier);
// Draws `count` parts from MasterCarPartDropTable, and returns how many of each kind were drawn. The text has a line
// for each true tier and a column for each quality. A true tier belongs to one quality, so all other columns of its
// line are 0. Throws std::runtime_error when MasterCarPartDropTable is null.
std::string GenerateCarPartBatchTest(int count);

}  // namespace LootGenerator
}  // namespace vexa
