#include <gtest/gtest.h>

#include <algorithm>

#include "gamedata/parts/LootGenerator.h"

namespace vexa {

TEST(LootGenerator, PartsAreCountedByTierAndQuality) {
    LootGenerator::MasterCarPartDropTable.reset();
    EXPECT_THROW(LootGenerator::GenerateCarPartBatchTest(1), std::runtime_error);
    LootGenerator::GenerateCarPartTableTESTING(/*playerTrueTier=*/1);
    const std::string text = LootGenerator::GenerateCarPartBatchTest(1000);
    constexpr int Tiers = 5, Qualities = 6;  // a line for each tier, a column for each quality
    EXPECT_EQ(std::ranges::count(text, '\n'), Tiers);
    EXPECT_EQ(std::ranges::count(text, '|'), Tiers * Qualities);
    // A beginner gets parts of the first tier, and now and then one of the second. All are of the second quality, so
    // their number stands behind the "0 | " of the first quality.
    const std::size_t column = std::string("0 | ").size();
    const std::string firstTier = text.substr(0, text.find('\n')), otherTiers = text.substr(firstTier.size() + 1);
    EXPECT_GT(std::stoi(firstTier.substr(column)), 950);
    EXPECT_EQ(std::stoi(firstTier.substr(column)) + std::stoi(otherTiers.substr(column)), 1000);
}

}  // namespace vexa
