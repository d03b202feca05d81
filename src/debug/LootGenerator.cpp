/*
 * Builds nested tables of car parts and counts what a batch of draws yields. The master table
 * holds a table for each rarity, that one a table for each tier, and that one the parts.
 * Generation has to come before the batch test, as both share the static master table.
 */
#include "debug/LootGenerator.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace vexa {

static constexpr std::size_t Tiers = 5, Qualities = 6;
// Rows are the player's tier, columns the part's. For tier 2 the row is 80, 125, 1, 0, 0: its own
// tier weighs most and tiers 4 and 5 are left out.
static constexpr double LeagueTierWeightsPerLeague[Tiers][Tiers] = {
    {125, 1, 0, 0, 0}, {80, 125, 1, 0, 0}, {45, 80, 125, 1, 0}, {30, 50, 80, 125, 1}, {15, 30, 50, 80, 125}};
static constexpr double DefaultRarityWeights[] = {70, 20, 7, 2};

void LootGenerator::GenerateCarPartTableTESTING(int playerTrueTier) {
    // Tiers outside 1 to 5 use the nearest row: 0 takes the first, 9 the last.
    const auto row = static_cast<std::size_t>(std::clamp(playerTrueTier, 1, static_cast<int>(Tiers)) - 1);
    const auto table = [](double probability) {
        return std::make_shared<RGMTable>(std::vector<RGMEntry>(), 1, probability, false, false, true);
    };
    MasterCarPartDropTable = table(1);
    for (std::size_t rarity = 0; rarity < std::size(DefaultRarityWeights); ++rarity) {
        const auto ofRarity = table(DefaultRarityWeights[rarity]);
        for (std::size_t i = 0; i < Tiers; ++i) {
            const double weight = LeagueTierWeightsPerLeague[row][i];
            if (weight == 0) continue;
            const int tier = static_cast<int>(i) + 1;
            const auto ofTier = table(weight);
            // Cosmetic is included, and a type with a higher value would not be. The quality uses
            // whole division: tiers 1 and 2 give 1, tiers 3 to 5 give 2.
            for (int type = 0; type <= static_cast<int>(CarPartType::Cosmetic); ++type)
                ofTier->AddEntry(std::make_shared<CarPartDrop>(static_cast<CarPartType>(type),
                                                               static_cast<PartQuality>(tier / 3 + 1),
                                                               static_cast<RarityId>(rarity), tier, 1));
            ofRarity->AddEntry(ofTier);
        }
        MasterCarPartDropTable->AddEntry(ofRarity);
    }
}

std::string LootGenerator::GenerateCarPartBatchTest(int count) {
    if (!MasterCarPartDropTable) throw std::runtime_error("Master loot table is null");
    // Stays set on the shared table after the call.
    MasterCarPartDropTable->ResultCount = count;
    std::array<std::array<int, Qualities>, Tiers> counts{};
    for (const RGMEntry& drop : MasterCarPartDropTable->Result()) {
        // The cast is unchecked, so the master table may yield only CarPartDrop objects.
        const auto& part = static_cast<const CarPartDrop&>(*drop);
        const auto row = static_cast<std::size_t>(std::clamp(part.DropTrueTier, 1, static_cast<int>(Tiers)) - 1);
        ++counts[row][static_cast<std::size_t>(part.PartQuality)];
    }
    std::string text;
    for (const auto& row : counts) {
        for (const int cell : row) text += std::to_string(cell) + " | ";
        text += "\n";
    }
    return text;
}

}  // namespace vexa
