#include "gamedata/parts/LootGenerator.h"

#include <algorithm>
#include <stdexcept>

namespace vexa {

static constexpr int Tiers = 5;  // parts have 18 tiers, but only the tiers 1 to 5 are drawn here
static constexpr int Qualities = 6;
// Here, a league is a tier of the player. Each league has a row, with the weights of the parts' tiers.
static constexpr int LeagueTierWeightsPerLeague[Tiers][Tiers] = {
    {125, 1, 0, 0, 0}, {80, 125, 1, 0, 0}, {45, 80, 125, 1, 0}, {30, 50, 80, 125, 1}, {15, 30, 50, 80, 125}};

std::vector<int> LootGenerator::GetTierDropWeightsFromTable(int playerTrueTier) {
    const auto& row = LeagueTierWeightsPerLeague[std::clamp(playerTrueTier, 1, Tiers) - 1];
    return {std::begin(row), std::end(row)};
}

void LootGenerator::GenerateCarPartTableTESTING(int playerTrueTier) {
    // Gives all values of an enum the same weight. `anyValue` only tells which enum is meant.
    const auto alike = [](auto anyValue) { return std::vector<int>(NamesOf(anyValue).size(), 1); };
    const CarPartWeights weights{
        .Tiers = GetTierDropWeightsFromTable(playerTrueTier),
        .FirstTier = 1,
        .Types = alike(CarPartType::Engine),
        .Surfaces = alike(CarPartSurfaceType::Tarmac),
        .Boosts = alike(BoostSubType::Kers),
        // One quality better than that of a real part of this tier. That does no harm: these parts are only counted on
        // a test page, and nobody gets them.
        .QualityOf = [](int tier) { return static_cast<PartQuality>(tier / TiersPerQuality + 1); },
    };
    MasterCarPartDropTable = std::make_shared<RGMTable>();
    for (std::size_t i = 0; i < DefaultRarityWeights.size(); ++i) {
        const auto table = std::make_shared<RarityTable>(static_cast<RarityId>(i), DefaultRarityWeights[i]);
        weights.AddParts(*table);
        MasterCarPartDropTable->AddEntry(table);
    }
}

std::string LootGenerator::GenerateCarPartBatchTest(int count) {
    if (!MasterCarPartDropTable) throw std::runtime_error("Master loot table is null");
    MasterCarPartDropTable->ResultCount = count;
    std::array<std::array<int, Qualities>, Tiers> counts{};  // of parts: a row for each tier, a column for each quality
    for (const RGMEntry& drop : MasterCarPartDropTable->Result()) {
        const auto& part = static_cast<const CarPartDrop&>(*drop);
        const int row = std::clamp(part.DropTrueTier, 1, Tiers) - 1;
        ++counts[static_cast<std::size_t>(row)][static_cast<std::size_t>(part.PartQuality)];
    }
    std::string text;
    for (const auto& row : counts) {
        for (const int cell : row) text += std::to_string(cell) + " | ";
        text += "\n";
    }
    return text;
}

}  // namespace vexa
