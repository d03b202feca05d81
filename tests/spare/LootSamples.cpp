/*
 * Checks the sample loot entries and the dummy car build against fixed expectations: how a table's
 * rare entry gains probability with each miss, what a build holds, and what text each sample gives
 * of itself.
 */
#include "spare/debug/LootSamples.h"

#include <gtest/gtest.h>

#include "backend/GameConfig.h"

namespace vexa {

TEST(LootSamples, TheBossBecomesLikelierUntilHeComes) {
    // The fixed seed makes the 2000 draws the same in each run, so the loose bounds on the count
    // at the end don't fail by chance.
    RandomNumberGenerator::SetRandomizer(engine::Random(3));
    RGMTable table;
    const auto boss = std::make_shared<Testing::Boss>(/*level=*/20, /*probability=*/1);
    const auto nobody = std::make_shared<RGMNullValue>(/*probability=*/50);
    table.AddEntry(boss);
    table.AddEntry(nobody);
    int came = 0;
    for (int i = 0; i < 2000; ++i) {
        // Read before the draw, because Result() itself changes the value: misses turn 1 into 1.1
        // and then 1.21, and a hit sets it back to 1.
        const double before = boss->Probability;
        const bool hasCome = !table.Result().empty();
        if (hasCome)
            ASSERT_EQ(boss->Probability, 1);
        else
            ASSERT_NEAR(boss->Probability, before * 1.1, 1e-6 * before);
        came += hasCome;
    }
    // The boss is rare, but he does come.
    EXPECT_GT(came, 20);
    EXPECT_LT(came, 500);
}

TEST(LootSamples, ADummyBuildHasAllItsParts) {
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    const CarPartBuild high = CreateDummyBuild(/*level=*/3);
    EXPECT_EQ(high.Parts.size(), 5u);
    EXPECT_GT(high.GetBuildAttributes().Speed, CreateDummyBuild(/*level=*/1).GetBuildAttributes().Speed);
}

TEST(LootSamples, DescribeThemselves) {
    EXPECT_EQ(Testing::TestGold(/*playerLeague=*/1, /*playerLevel=*/1).Text(), "Gold amount: 10")
        << "the same for every league and level";
    EXPECT_EQ(Testing::TestLoot("Axe", 2, RarityId::Epic, /*probability=*/1).Text(), "Axe - Level: 2 - Rarity: Epic");
    EXPECT_EQ(Testing::TestCatalogDrop("cp_eng#1").Text(), "Part ID: cp_eng#1");
    EXPECT_EQ(Testing::Boss(/*level=*/7, /*probability=*/1).Text(), "Boss - Level 7");
}

}  // namespace vexa
