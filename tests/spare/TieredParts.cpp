/*
 * Checks tiered car parts on their way from drop to garage: tables draw drops by weight, drops
 * become part data with numbers of their own, and these are sorted, collected and shown in rows.
 * Chest holds the settings of one crate, while GameConfig::LootBoxGeneralConfig adds those shared
 * by crates. The tables that LootGenerator keeps are static and last from one test to the next, so
 * a test that needs to start without one resets it. Where chance decides, the tests draw many
 * times and check limits or what must turn up.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "backend/GameConfig.h"
#include "spare/gamedata/parts/CarPartDataComparer.h"
#include "spare/gamedata/parts/ItemCollection.h"
#include "spare/gamedata/parts/ItemTables.h"
#include "spare/gamedata/parts/PartConversions.h"
#include "spare/gamedata/parts/PerkEffectUIItem.h"
#include "spare/gamedata/parts/UILootItem.h"
#include "spare/player/parts/Factory.h"
#include "spare/player/parts/LootGenerator.h"

namespace vexa {
namespace {

// Puts small, known settings into the shared configuration before each test and restores it
// afterwards. Chest belongs to one test alone, so tests may change it freely.
class TieredParts : public testing::Test {
protected:
    void SetUp() override {
        // A fixed seed makes the draws of each test repeat from run to run.
        RandomNumberGenerator::SetRandomizer(engine::Random(11));
        LootBoxConfigGeneralDTO& config = GameConfig::LootBoxGeneralConfig;
        config.CarPartGeneralDropAmountMultiplier = 1;
        config.CoinBaseMultiplier = 2;
        config.CarPartDropTierWeightsPerTrueTier = {{1, 0, 0, 3}};  // only parts of true tier 0 and 3 drop
        // By league: in the first six, one kind of surface and of boost is open, and in the last one two are.
        config.CarPartMaxSubTypeAvailable = config.BoostCarPartMaxSubTypeAvailable = {1, 1, 1, 1, 1, 1, 2};
        // Seven rows, to match the seven leagues in the lists above.
        config.CarPartSubTypeDropWeightsPerLeague.assign(7, {1, 1});
        config.BoostSubTypeDropWeightsPerLeague.assign(7, {1, 1, 1, 1});
        // These add up to 5, yet a booster pack must still come out with PartCount = 6 parts.
        Chest.CarPartRarityWeights = {3.25, 1.5, 0.25, 0};  // Common, Rare, Epic, Legendary
        Chest.ChestTypeMultiplierCarParts = PartCount;
        Chest.CarPartMainTypeDropWeights = {0, 1, 1, 1, 1, 1, 0};  // no cars, which come first, and no cosmetics
    }
    // gtest calls this after a failed assertion too, so a broken test doesn't pass its settings on
    // to the next.
    void TearDown() override { GameConfig::LootBoxGeneralConfig = _kept; }

    static constexpr int PartCount = 6;  // in the crate
    LootBoxConfigDTO Chest;

private:
    // Copied while the fixture is constructed, which gtest does before SetUp changes the
    // configuration.
    const LootBoxConfigGeneralDTO _kept = GameConfig::LootBoxGeneralConfig;
};

TEST_F(TieredParts, QualityGrowsEachThirdTier) {
    // A quality lasts for three tiers, so it follows from tier / 3 without the remainder: 2 / 3 =
    // 0 is Rust, 3 / 3 = 1 is Iron, 14 / 3 = 4 is Titanium and 17 / 3 = 5 is Carbon. Carbon is the
    // last, so tier 40 stays there.
    const std::pair<int, PartQuality> cases[] = {{0, PartQuality::Rust},    {2, PartQuality::Rust},
                                                 {3, PartQuality::Iron},    {14, PartQuality::Titanium},
                                                 {17, PartQuality::Carbon}, {40, PartQuality::Carbon}};
    for (const auto& [tier, quality] : cases) EXPECT_EQ(LootGenerator::CalculateQualityFromTrueTier(tier), quality);

    // The weights of tiers 1, 2 and 3. The player's own tier has 125, the one below it 80, and the one above it 5.
    EXPECT_EQ(LootGenerator::GetTierDropWeightsFromArray(/*playerTier=*/1), (std::vector{125, 5, 0}));
    // Here all three weights find a tier. For a player at tier 1 there is no lower tier to take
    // the 80, and tier 3 is two above him and gets 0.
    EXPECT_EQ(LootGenerator::GetTierDropWeightsFromArray(/*playerTier=*/2), (std::vector{80, 125, 5}));
}

TEST_F(TieredParts, ACrateGivesItsPartsWithinTheBoundsOfEachRarity) {
    const auto weights = LootGenerator::GetCarPartExpectedRarityDrops(Chest);  // a copy of CarPartRarityWeights
    for (const auto logic : {RarityDropLogic::BoosterPack, RarityDropLogic::Royale}) {
        // In a royale crate, this is a factor on the weights.
        Chest.ChestTypeMultiplierCarParts = logic == RarityDropLogic::Royale ? 1 : PartCount;
        // Collects the counts seen for each rarity. The sets are ordered, so their first and last
        // elements are the smallest and the largest count.
        std::array<std::set<int>, RarityCount> seen;
        for (int i = 0; i < 500; ++i) {
            const auto counts = LootGenerator::GetCarPartRarityDrops(Chest, logic);
            for (std::size_t rarity = 0; rarity < counts.size(); ++rarity) seen[rarity].insert(counts[rarity]);
            if (logic == RarityDropLogic::BoosterPack)
                ASSERT_EQ(counts[0] + counts[1] + counts[2] + counts[3], PartCount);
        }
        for (int i = 0; i < RarityCount; ++i) {
            const auto rarity = static_cast<RarityId>(i);
            // begin() and rbegin() need sets that aren't empty, which holds because each draw adds
            // a count for each rarity.
            EXPECT_GE(*seen[static_cast<std::size_t>(i)].begin(),
                      LootGenerator::GetMinimumRarityDropAmount(rarity, weights, logic));
            EXPECT_LE(*seen[static_cast<std::size_t>(i)].rbegin(),
                      LootGenerator::GetMaximumRarityDropAmount(rarity, weights, PartCount, logic));
        }
        // The bounds would also hold if each draw gave the same count, so this shows that both
        // neighbours of 1.5 occur.
        EXPECT_TRUE(seen[1].contains(1) && seen[1].contains(2)) << "the weight 1.5 gives one Rare part or two";
    }
}

TEST_F(TieredParts, ATableDrawsWhatItsWeightsAllow) {
    // Whole weights that add up to PartCount, 3 + 2 + 0 + 1 = 6, leave nothing to chance, so the
    // rarities below can be compared exactly.
    Chest.CarPartRarityWeights = {3, 2, 0, 1};
    const RGMResults drops = LootGenerator::GenerateCarPartDropTable(Chest, /*playerTrueTier=*/0)->Result();
    std::map<RarityId, int> rarities;
    for (const RGMEntry& drop : drops) {
        // The cast isn't checked at run time. It relies on this table giving nothing but car
        // parts.
        const auto& part = static_cast<const CarPartDrop&>(*drop);
        ++rarities[part.Rarity];
        EXPECT_TRUE(part.DropTrueTier == 0 || part.DropTrueTier == 3);
        // The quality must follow from the tier drawn for the part, not from the player's tier,
        // which is 0 here.
        EXPECT_EQ(part.PartQuality, part.DropTrueTier == 3 ? PartQuality::Iron : PartQuality::Rust);
        EXPECT_NE(part.CarPartType, CarPartType::Cosmetic);
        // Holds both ways: each boost is a BoostPartDrop, and no other part is one.
        EXPECT_EQ(part.CarPartType == CarPartType::Boost, dynamic_cast<const BoostPartDrop*>(&part) != nullptr);
    }
    // Epic has the weight 0, so it must be missing from the map altogether.
    EXPECT_EQ(rarities,
              (std::map<RarityId, int>{{RarityId::Common, 3}, {RarityId::Rare, 2}, {RarityId::Legendary, 1}}));
}

TEST_F(TieredParts, DropsOfPartsNeedATableAndCosmeticsMakeTheirOwn) {
    // An earlier test may have left a table here, and then the calls below wouldn't throw.
    LootGenerator::MasterCarPartDropTable.reset();
    EXPECT_THROW(LootGenerator::DropCarPart(), std::runtime_error);
    EXPECT_THROW(LootGenerator::DropCarPart(/*table=*/nullptr, /*count=*/1), std::runtime_error);
    // Fills the static table from which DropCarParts then draws.
    LootGenerator::GenerateCarPartTableTESTING(/*playerTrueTier=*/1);
    EXPECT_EQ(LootGenerator::DropCarParts(20).size(), 20u);

    // No table is made by hand this time: the call below has to work from an empty pointer.
    LootGenerator::MasterCustomizationItemDropTable.reset();
    std::set<std::string> ids;
    // With only nine different items, 100 draws are plenty to meet each of them, and the set drops
    // the repeats.
    for (const RGMEntry& drop : LootGenerator::DropCustomizationItem(100))
        ids.insert(static_cast<const CosmeticsItemDrop&>(*drop).Id);
    EXPECT_EQ(ids.size(), 9u) << "three stickers, three body kits and three shaders";
}

TEST_F(TieredParts, GuaranteedPerksComeFirstThenTheExtraOnesThenNone) {
    // `guaranteed` is the number of drops, and also the number of perks in each drop. After the last of these drops,
    // the table may give the extra perk, too. Here it surely does, because `root` has no other entry that could be
    // drawn instead.
    constexpr int guaranteed = 2, extra = 1;
    const auto perks = std::make_shared<PerkTable>(/*strengthPoints=*/10, guaranteed, extra, /*extraDropChance=*/0.5);
    perks->AddEntry(std::make_shared<CarPartPerkDrop>(RarityPerkType::CarPartStat, PerkEffect::StatBuff,
                                                      /*strengthPoints=*/5, /*probability=*/1, /*unique=*/false,
                                                      /*alwaysDrops=*/false));
    RGMTable root;
    root.AddEntry(perks);
    // The perk table counts its drops across calls, so each Result() moves it on: first 2 perks,
    // then 2 + 1 = 3, then none. One more call in between would shift the checks that follow.
    EXPECT_EQ(std::ssize(root.Result()), guaranteed);
    EXPECT_EQ(std::ssize(root.Result()), guaranteed + extra)
        << "the second drop is the last guaranteed one, and the extra perk comes with it";
    EXPECT_TRUE(root.Result().empty());
}

TEST_F(TieredParts, CoinsAndGemsFollowTheCrate) {
    // With both chances at 1, coins and gems are certain, and the coins come first in the result.
    Chest.CoinChestDropChance = Chest.GemChestDropChance = 1;
    // Equal limits fix the amount at 50, so only the multiplier can change it: 50 * 2 = 100.
    Chest.ChestCoinDropMin = Chest.ChestCoinDropMax = 50;
    EXPECT_EQ(LootGenerator::GetCurrencyDrop(Chest).front().Amount, 100) << "CoinBaseMultiplier is 2";
    Chest.BoxType = 2;  // its coins aren't multiplied
    EXPECT_EQ(LootGenerator::GetCurrencyDrop(Chest).front().Amount, 50);
    // Without coins, the gems move up to the front.
    Chest.CoinChestDropChance = 0;
    EXPECT_EQ(LootGenerator::GetCurrencyDrop(Chest).front().Id, "HC");

    // The tutorial's crate holds two parts, then coins, then gems.
    const RGMResults box = LootGenerator::DropTutorialBox({.TutorialBoxCoins = 70, .TutorialBoxCarParts = {{1}, {5}}});
    // This must hold before box[2] is read, which is the first entry after the two parts.
    ASSERT_EQ(box.size(), 4u);
    EXPECT_EQ(static_cast<const CurrencyDrop&>(*box[2]).Amount, 70);
}

TEST_F(TieredParts, AGarageIsSortedByTypeAndThenTheBestFirst) {
    const auto part = [](CarPartType type, int tier, int level) {
        return Factory::CreateCarPart(type, PartQuality::Iron, level, tier, RarityId::Rare, PartLocation::Inventory,
                                      Status::None);
    };
    // A braced list is evaluated from left to right, so the last engine is made last and has the
    // highest number.
    std::vector<CarPartData> parts = {part(CarPartType::Gearbox, 2, 9), part(CarPartType::Engine, 0, 9),
                                      part(CarPartType::Engine, 2, 1), part(CarPartType::Engine, 2, 1)};
    // Read before sorting, since the last place then belongs to the gearbox.
    const int newest = parts.back().CarPartDataNumber;
    // std::ranges::sort needs a strict order. The numbers settle ties between parts that are
    // otherwise equal.
    std::ranges::sort(parts, CarPartDataComparer());
    EXPECT_EQ(parts.front().CarPartDataNumber, newest) << "of two equal parts, the newer one comes first";
    // The engine of tier 0 has level 9 and still stands behind those of tier 2 with level 1, so
    // the tier outranks the level.
    EXPECT_EQ(parts[2].ItemTier, 0);
    EXPECT_EQ(parts.back().CarPartType, CarPartType::Gearbox);
    // A part must equal itself, or sorting would have no valid order to work with.
    EXPECT_EQ(CarPartDataComparer::Compare(parts[0], parts[0]), 0);
    // A positive result means that the first argument belongs behind the second.
    EXPECT_GT(CarPartDataComparer::Compare(parts[1], parts[0]), 0);
}

TEST_F(TieredParts, AShopMakesWhatItsProductNames) {
    constexpr const char* gravelBoost = "5||1";  // type, rarity and surface; without a rarity, each part draws its own
    // The stack size gives the number of parts, while tier and level are passed in and hold for
    // the whole stack.
    const auto parts =
        Factory::CreateCarParts({.ProductId = gravelBoost, .StackSize = 40}, /*trueTier=*/4, /*level=*/2);
    std::set<RarityId> rarities;
    for (const auto& part : parts) {
        // The type in the product id must also choose the class, since a plain part has no place
        // for a kind of boost.
        EXPECT_TRUE(std::dynamic_pointer_cast<BoostPartData>(part));
        EXPECT_EQ(part->TrueTier(), 4);
        EXPECT_EQ(part->SurfaceType, CarPartSurfaceType::Gravel);
        rarities.insert(part->Rarity);
    }
    EXPECT_EQ(parts.size(), 40u);
    // Forty separate draws should show more than one rarity; a single draw for the whole stack
    // would give just one.
    EXPECT_GT(rarities.size(), 1u);
}

TEST_F(TieredParts, CopiesShareTheirPerksAndHaveNumbersOfTheirOwn) {
    BoostPartDrop drop(CarPartType::Boost, CarPartSurfaceType::Gravel, BoostSubType::NoS, PartQuality::Iron,
                       RarityId::Epic, 5);
    // CreateInstance returns a pointer to a base type, and the cast is valid because drop is a
    // BoostPartDrop.
    const auto first = std::static_pointer_cast<BoostPartDrop>(drop.CreateInstance());
    EXPECT_EQ(first->Perks, std::static_pointer_cast<BoostPartDrop>(drop.CreateInstance())->Perks);
    // The drop only describes a part. The conversion makes the data for the garage, which start
    // out marked as new.
    const BoostPartData part = ConvertToBoostPartData(*first);
    EXPECT_EQ(part.TrueTier(), 5);
    EXPECT_EQ(part.BoostType, BoostSubType::NoS);
    EXPECT_TRUE(part.isNew);
    const CarPartData copy = CopyCarPartData(part);
    EXPECT_EQ(copy.Perks, part.Perks);
    // Numbers are handed out one after the other, so no other part may be made between part and
    // its copy.
    EXPECT_EQ(copy.CarPartDataNumber, part.CarPartDataNumber + 1);
    // The order is tier, quality, rarity, type, surface and kind of boost.
    EXPECT_EQ(first->Text(), "CarPart, 5, Iron, Epic, Boost, Gravel, NoS");
}

TEST_F(TieredParts, AnAuthoredPerkBecomesTheKindThatItsTypeNames) {
    // Sets fields for more than one kind of perk at once. Convert uses those that belong to the
    // kind it makes and leaves the others aside.
    InspectorPerk authored{.PerkType = RarityPerkType::CarPartStat,
                           .TargetCarPartType = CarPartType::Boost,
                           .TargetBoostPartType = BoostSubType::DriftNoS,
                           .StatPerk = StatPerk::Grip,
                           .PerkStrength = 2500};
    const auto boost = std::dynamic_pointer_cast<BoostPartPerk>(authored.Convert());
    ASSERT_TRUE(boost);
    EXPECT_EQ(boost->TargetBoostPartType, BoostSubType::DriftNoS);
    // The strength counts in thousandths: 2500 / 1000 = 2.5.
    EXPECT_EQ(StrengthToStatValue(*boost), 2.5f);
    // Only the type changes. The boost targets are still set, but must no longer matter.
    authored.PerkType = RarityPerkType::StatValue;
    const auto stat = std::dynamic_pointer_cast<StatTypePerk>(authored.Convert());
    ASSERT_TRUE(stat);
    EXPECT_EQ(stat->StatType, StatPerk::Grip);

    // The index starts at 0 and the names at 1, so entry 3 is Default4.
    EXPECT_EQ(CarPerks().CorePerks[3].Name, "Default4") << "a car without authored perks has default ones";
}

TEST_F(TieredParts, ACollectionKnowsItsTypes) {
    const auto sticker =
        std::make_shared<StickerDrop>("Sticker 1", /*probability=*/1, /*unique=*/false, /*alwaysDrops=*/false);
    const auto boost = std::make_shared<BoostPartDrop>();
    ItemCollection items;
    // A null item is accepted and must not upset the lookups that follow.
    items.Add(nullptr);
    items.AddMultipleItems({sticker, boost, boost});
    // The argument serves as an example of what to look for. The same boost was added twice and
    // counts twice, and the sticker doesn't count.
    EXPECT_EQ(items.GetAll(*boost).Items.size(), 2u);
    // Clears one type only, so both entries of the boost go and the sticker stays.
    items.Clear(DropType::CarPart);
    EXPECT_FALSE(items.Contains(boost));
    EXPECT_TRUE(items.Contains(DropType::Cosmetics));
}

TEST_F(TieredParts, RowsTellWhatTheyStandFor) {
    const std::string folder = "../src/spare/gamedata/parts/";
    auto& loot = *Instantiate(folder + "loot-item")->Get<UILootItem>();
    loot.OnCreation(CarPartDrop(CarPartType::Engine, {}, PartQuality::Chrome, RarityId::Epic, /*trueTier=*/9,
                                /*probability=*/1, /*level=*/1, /*experience=*/0));
    EXPECT_EQ(loot.RarityLabel->Value + " " + loot.QualityLabel->Value, "Epic Chrome");
    auto& cosmetic = *Instantiate(folder + "customization-item")->Get<UICustomizationItem>();
    const auto sticker = std::make_shared<StickerData>();
    sticker->CustomizationType = CosmeticsDropType::Sticker;
    cosmetic.OnCreation(sticker);
    sticker->Rarity = RarityId::Rare;
    // The rarity was set after OnCreation, so the row must read the shared sticker again to show
    // it.
    cosmetic.Refresh();
    EXPECT_EQ(cosmetic.ItemTypeLabel->Value + " " + cosmetic.RarityLabel->Value, "Sticker Rare");
    auto& perk = *Instantiate(folder + "perk-effect")->Get<PerkEffectUIItem>();
    // The name and the value stand on two lines, and a value above zero gets a plus sign.
    perk.Init("Grip", 3);
    EXPECT_EQ(perk.Label->Value, "Grip\n+3");
    // The icon takes the place of the name, so only the value is left as text, and -2 brings its
    // own sign.
    perk.InitWithIcon("star", -2);
    EXPECT_EQ(perk.Label->Value, "-2");
    // TearDown restores only the configuration, so a test in this fixture that makes objects has
    // to clear them itself.
    World::Instance().Clear();
}

}  // namespace
}  // namespace vexa
