/*
 * Tests the loot generator and its sample tools by counting over many draws and by searching the
 * texts that they write. The drop table and the randomizer are static, so what one test leaves in
 * them is there for the next unless it is set again.
 */
#include "debug/LootSamples.h"

#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "debug/LootGenerator.h"

namespace vexa {

TEST(LootSamples, TheBossWaitsAnewOnceHeHasCome) {
    RandomNumberGenerator::SetRandomizer(engine::Random(3));
    RGMTable table;
    const auto boss = std::make_shared<Testing::Boss>(20, 1);
    const auto nobody = std::make_shared<RGMNullValue>(50);
    table.AddEntry(boss);
    table.AddEntry(nobody);
    int came = 0;
    for (int i = 0; i < 2000; ++i) {
        const double before = boss->Probability;
        // An empty result means that the boss stayed away: his probability then grows by a tenth,
        // as from 1 to 1.1 to 1.21. When he comes it falls back to 1, which is why a value of
        // exactly 1 counts as a visit.
        if (table.Result().empty())
            ASSERT_NEAR(boss->Probability, before * 1.1, 1e-6 * before);
        else
            ASSERT_EQ(boss->Probability, 1);
        came += boss->Probability == 1;
    }
    EXPECT_GT(came, 20);
    EXPECT_LT(came, 500);
}

TEST(LootSamples, PartsAreCountedByTierAndQuality) {
    // Without a table the generator has to throw. The reset makes sure that none is left from
    // elsewhere.
    LootGenerator::MasterCarPartDropTable.reset();
    EXPECT_THROW(LootGenerator::GenerateCarPartBatchTest(1), std::runtime_error);
    LootGenerator::GenerateCarPartTableTESTING(1);
    const std::string text = LootGenerator::GenerateCarPartBatchTest(1000);
    EXPECT_EQ(std::ranges::count(text, '\n'), 5);
    EXPECT_EQ(std::ranges::count(text, '|'), 30);
    // A beginner gets parts of the first tier, and now and then one of the second.
    const std::string first = text.substr(0, text.find('\n')), rest = text.substr(first.size() + 1);
    // Four characters of label stand before the count in a line. The first two lines add up to all
    // 1000 parts, so the other tiers got none.
    EXPECT_GT(std::stoi(first.substr(4)), 950);
    EXPECT_EQ(std::stoi(first.substr(4)) + std::stoi(rest.substr(4)), 1000);
}

TEST(LootSamples, ADummyBuildHasAllItsParts) {
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    LootTester tester;
    tester.UnlockLevel = 3;
    const CarPartBuild high = tester.CreateDummyBuild();
    tester.UnlockLevel = 1;
    EXPECT_EQ(high.Parts.size(), 5u);
    EXPECT_GT(high.GetBuildAttributes().Speed, tester.CreateDummyBuild().GetBuildAttributes().Speed);
    EXPECT_NE(Testing::TestGold(1, 1).ToString().find("Gold amount: 10"), std::string::npos);
    EXPECT_NE(Testing::TestLoot("Axe", 2, RarityId::Epic, 1).ToString().find("Axe - Level: 2 - Rarity: Epic"),
              std::string::npos);
    EXPECT_NE(Testing::TestCatalogDrop("cp_eng#1").ToString().find("Part ID: cp_eng#1"), std::string::npos);
}

}  // namespace vexa
