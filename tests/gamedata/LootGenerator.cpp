#include <gtest/gtest.h>

#include <algorithm>

#include "gamedata/parts/LootGenerator.h"

namespace vexa {

TEST(LootGenerator, PartsAreCountedByTierAndQuality) {
    LootGenerator::MasterCarPartDropTable.reset();
    EXPECT_THROW(LootGenerator::GenerateCarPartBatchTest(1), std::runtime_error);
    LootGenerator::GenerateCarPartTableTESTING(1);
    const std::string text = LootGenerator::GenerateCarPartBatchTest(1000);
    constexpr int Tiers = 5, Qualities = 6;  // a line for each tier, a column for each quality
    EXPECT_EQ(std::ranges::count(text, '\n'), Tiers);
    EXPECT_EQ(std::ranges::count(text, '|'), Tiers * Qualities);
    // A beginner gets parts of the first tier, and now and then one of the second.
    const std::string first = text.substr(0, text.find('\n')), rest = text.substr(first.size() + 1);
    EXPECT_GT(std::stoi(first.substr(4)), 950);
    EXPECT_EQ(std::stoi(first.substr(4)) + std::stoi(rest.substr(4)), 1000);
}

}  // namespace vexa
