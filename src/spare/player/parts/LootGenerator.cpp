#include "spare/player/parts/LootGenerator.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "spare/core/ArrayAndListExtensions.h"
#include "spare/gamedata/parts/ItemTables.h"

namespace vexa::LootGenerator {

// Each car part has a quality, and each quality has three tiers. A "true tier" is one number for both: 0 to 2 are the
// tiers of the lowest quality, 3 to 5 are those of the next quality, and so on.
//
// An RGMTable draws things at random, by their weights. A drawn thing may be a table: this table then draws, too.

static int RoundDown(double value) { return static_cast<int>(std::floor(value)); }
static int RoundUp(double value) { return static_cast<int>(std::ceil(value)); }

PartQuality CalculateQualityFromTrueTier(int trueTier) {
    return static_cast<PartQuality>(std::clamp(trueTier, 0, CARPART_MAX_TIER - 1) / TiersPerQuality);
}

RarityId DropRarity(const RarityWeights& weights) {
    return DropGenerator().DropRarity({weights.begin(), weights.end()});
}

int GetRandomCarPartType() { return RandomNumberGenerator::GetIntValue(Enum<CarPartType>::Count()); }

// The number of kinds that are open in a league. `byLeague` lists it for the first leagues; later ones have 1.
template <class Kind>
static int CountOpenKinds(const std::vector<int>& byLeague, std::size_t league) {
    const int listed = league < byLeague.size() ? byLeague[league] : 1;
    return std::clamp(listed, 1, Enum<Kind>::Count());
}

int GetRandomBoostPartType(int playerLeague) {
    return RandomNumberGenerator::GetIntValue(CountOpenKinds<BoostSubType>(
        GameConfig::LootBoxGeneralConfig.BoostCarPartMaxSubTypeAvailable, static_cast<std::size_t>(playerLeague)));
}

// How often a tier is drawn depends on its distance from the player's own tier. His own tier weighs 125, and the next
// higher one 5. The lower tiers stand at the end: one below his own weighs 80, two below it 40.
static const std::vector<int> BaseLeagueTierWeights{125, 5, 0, 0, 0, 5, 20, 40, 80};

std::vector<int> GetTierDropWeightsFromArray(int playerTier) {
    std::vector<int> byTier = RotateArrayRight(BaseLeagueTierWeights, playerTier - 1);  // 125 comes to his own tier
    byTier.resize(TiersPerQuality);  // the list has weights for nine tiers, but a quality has only three
    return byTier;
}

RarityWeights GetCarPartExpectedRarityDrops(const LootBoxConfigDTO& chest) {
    RarityWeights weights{};
    std::copy_n(chest.CarPartRarityWeights.begin(), std::min(chest.CarPartRarityWeights.size(), weights.size()),
                weights.begin());
    return weights;
}

static double SumOf(const RarityWeights& weights) { return std::accumulate(weights.begin(), weights.end(), 0.0); }

// Draws an index: the larger its weight, the likelier.
static std::size_t DrawByWeight(const RarityWeights& weights) {
    const double drawn = RandomNumberGenerator::GetDoubleValue(SumOf(weights));
    std::size_t index = 0;
    double sum = weights[0];
    while (sum < drawn && index + 1 < weights.size()) sum += weights[++index];
    return index;
}

// The pack has a fixed number of parts. Each rarity surely gets its weight, rounded down. Chance gives out the parts
// that are left, by the fractions of the weights.
static PerRarity DropBoosterPack(const RarityWeights& weights, int parts) {
    PerRarity counts{};
    RarityWeights fractions{};
    for (std::size_t i = 0; i < weights.size(); ++i) {
        counts[i] = RoundDown(weights[i]);
        fractions[i] = weights[i] - counts[i];
    }
    const int sure = std::accumulate(counts.begin(), counts.end(), 0);
    for (int left = parts - sure; left > 0; --left) ++counts[DrawByWeight(fractions)];
    return counts;
}

// Each rarity gets its weight, rounded down. The fraction is its chance for one extra part. The common parts come last:
// they get fewer when a rarer kind has got its extra part, and more when it hasn't.
static PerRarity DropRoyale(RarityWeights weights, double factor) {
    constexpr std::size_t Common = 0;
    PerRarity counts{};
    for (double& weight : weights) weight *= factor;
    for (std::size_t i = weights.size(); i-- > 0;) {
        counts[i] = RoundDown(weights[i]);
        const double fraction = weights[i] - counts[i];
        if (fraction <= 0) continue;
        const bool bringsExtra = RandomNumberGenerator::GetDoubleValue(1) <= fraction;
        if (bringsExtra) ++counts[i];
        weights[Common] = std::max(0.0, weights[Common] + (bringsExtra ? -fraction : fraction));
    }
    return counts;
}

PerRarity GetCarPartRarityDrops(const LootBoxConfigDTO& chest, RarityDropLogic logic) {
    const RarityWeights weights = GetCarPartExpectedRarityDrops(chest);
    // The number of parts in a booster pack. In a royale crate, a factor on the weights.
    const double size =
        chest.ChestTypeMultiplierCarParts * GameConfig::LootBoxGeneralConfig.CarPartGeneralDropAmountMultiplier;
    return logic == RarityDropLogic::Royale ? DropRoyale(weights, size) : DropBoosterPack(weights, RoundDown(size));
}

// How many parts all rarities except `rarity` get together, when `rounded` (RoundUp or RoundDown) rounds each weight.
static int SumOfOthers(RarityId rarity, const RarityWeights& expected, int (*rounded)(double)) {
    int sum = 0;
    for (std::size_t i = 0; i < expected.size(); ++i)
        if (i != static_cast<std::size_t>(rarity)) sum += rounded(expected[i]);
    return sum;
}

int GetMinimumRarityDropAmount(RarityId rarity, const RarityWeights& expected, RarityDropLogic logic) {
    const double own = expected[static_cast<std::size_t>(rarity)];
    if (logic == RarityDropLogic::BoosterPack || rarity != RarityId::Common) return std::max(RoundDown(own), 0);
    // In a royale crate, the common parts get what the other rarities leave: least when all of these are rounded up.
    return std::max(RoundDown(SumOf(expected)) - SumOfOthers(rarity, expected, RoundUp), 0);
}

int GetMaximumRarityDropAmount(RarityId rarity, const RarityWeights& expected, int totalDrops, RarityDropLogic logic) {
    const double own = expected[static_cast<std::size_t>(rarity)];
    if (logic == RarityDropLogic::BoosterPack) return totalDrops - SumOfOthers(rarity, expected, RoundDown);
    if (rarity != RarityId::Common) return RoundUp(own);
    // The common parts get most when all other rarities are rounded down.
    return RoundUp(SumOf(expected)) - SumOfOthers(rarity, expected, RoundDown);
}

// The weights of the kinds of parts that a crate may hold. The player's league isn't known here, so the crate may hold
// every kind that is open in the last league.
template <class Kind>
static std::vector<int> OpenWeights(const std::vector<std::vector<int>>& byLeague, const std::vector<int>& available) {
    constexpr std::size_t LastLeague = 6;  // counted from 0
    std::vector<int> weights = byLeague.size() > LastLeague ? byLeague[LastLeague] : std::vector<int>();
    weights.resize(static_cast<std::size_t>(CountOpenKinds<Kind>(available, LastLeague)));
    return weights;
}

Table GenerateCarPartDropTable(const LootBoxConfigDTO& chest, int playerTrueTier) {
    const LootBoxConfigGeneralDTO& config = GameConfig::LootBoxGeneralConfig;
    const CarPartWeights weights{
        .Tiers = GetRow(config.CarPartDropTierWeightsPerTrueTier, playerTrueTier),
        .Types = chest.CarPartMainTypeDropWeights,
        .Surfaces = OpenWeights<CarPartSurfaceType>(config.CarPartSubTypeDropWeightsPerLeague,
                                                    config.CarPartMaxSubTypeAvailable),
        .Boosts =
            OpenWeights<BoostSubType>(config.BoostSubTypeDropWeightsPerLeague, config.BoostCarPartMaxSubTypeAvailable),
        .QualityOf = CalculateQualityFromTrueTier,
    };
    const PerRarity counts = GetCarPartRarityDrops(chest, RarityDropLogic::BoosterPack);
    auto root = std::make_shared<RGMTable>();
    for (std::size_t i = 0; i < counts.size(); ++i) {  // each rarity has a table, which gives `counts[i]` parts
        const auto table = std::make_shared<RarityTable>(static_cast<RarityId>(i), counts[i]);
        weights.AddParts(*table);
        root->AddEntry(table);
    }
    // The number of tables that don't always drop. They have no parts and a weight of 0, so chance never takes them.
    root->ResultCount = static_cast<int>(std::ranges::count(counts, 0));
    return root;
}

static RGMResults Draw(const Table& table, int count, const char* problem) {
    if (!table) throw std::runtime_error(problem);
    table->ResultCount = count;
    return table->Result();
}

static std::shared_ptr<CarPartDrop> First(const RGMResults& drops) {
    return drops.empty() ? nullptr : std::static_pointer_cast<CarPartDrop>(drops.front());
}

RGMResults DropCarParts(int count) { return Draw(MasterCarPartDropTable, count, "Master loot table is null"); }
std::shared_ptr<CarPartDrop> DropCarPart() { return First(DropCarParts(1)); }
// Returns only the first part, so a `count` of 1 is enough.
std::shared_ptr<CarPartDrop> DropCarPart(const Table& table, int count) {
    return First(Draw(table, count, "Custom table is null"));
}

static Table CosmeticsTable() {
    constexpr double Weight = 1;  // all kinds come equally often
    auto table = std::make_shared<RGMTable>();
    table->AddEntry(std::make_shared<StickerTable>(Weight, /*isUnique=*/false, /*alwaysDrops=*/false));
    table->AddEntry(std::make_shared<CarBodyKitTable>(Weight, /*isUnique=*/false, /*alwaysDrops=*/false));
    table->AddEntry(std::make_shared<CarShaderTable>(Weight, /*isUnique=*/false, /*alwaysDrops=*/false));
    return table;
}

void GenerateCosmeticsItemMasterDropTable() { MasterCustomizationItemDropTable = CosmeticsTable(); }

RGMResults DropCustomizationItem(int count) {
    if (!MasterCustomizationItemDropTable) GenerateCosmeticsItemMasterDropTable();
    MasterCustomizationItemDropTable->ResultCount = count;
    RGMResults drops = MasterCustomizationItemDropTable->Result();
    if (drops.empty() && count > 0) throw std::runtime_error("Customization items result is null");
    return drops;
}

RGMEntry DropCustomizationItem() { return DropCustomizationItem(1).front(); }

Table GenerateCosmeticsDropTable(const LootBoxConfigDTO& chest) {
    Table table = CosmeticsTable();
    table->ResultCount = GetSpecialItemDropAmount(chest.CosmeticForcedDrops, chest.CosmeticExtraDropChance,
                                                  chest.CosmeticExtraDropMin, chest.CosmeticExtraDropMax);
    return table;
}

int GetSpecialItemDropAmount(int forcedDropAmount, double extraDropChance, int extraMinAmount, int extraMaxAmount) {
    if (!RandomNumberGenerator::IsPercentHit(extraDropChance)) return forcedDropAmount;
    return forcedDropAmount + RandomNumberGenerator::GetIntValue(extraMinAmount, extraMaxAmount + 1);
}

int GetBlueprintDropAmount(const LootBoxConfigDTO& chest) {
    return GetSpecialItemDropAmount(chest.BlueprintForcedDrops, chest.BlueprintExtraDropChance,
                                    chest.BlueprintExtraDropMin, chest.BlueprintExtraDropMax);
}

int GetPerkDropAmount(double expected) {
    const int sure = RoundDown(expected);
    const double fraction = expected - sure;  // the chance for one more
    const bool bringsExtra = fraction > 0 && RandomNumberGenerator::GetDoubleValue(1) <= fraction;
    return bringsExtra ? sure + 1 : sure;
}

int CalculateCurrencyAmount(int min, int max, double multiplier) {
    return RoundDown(RandomNumberGenerator::GetIntValue(min, max + 1) * multiplier);
}

std::vector<CurrencyDrop> GetCurrencyDrop(const LootBoxConfigDTO& chest) {
    constexpr int ExactBoxType = 2;  // its coins and gems aren't multiplied
    const LootBoxConfigGeneralDTO& config = GameConfig::LootBoxGeneralConfig;
    const bool isExact = chest.BoxType == ExactBoxType;
    const auto multiplier = [=](float base) { return isExact ? 1.0 : static_cast<double>(base); };
    std::vector<CurrencyDrop> drops;
    if (RandomNumberGenerator::IsPercentHit(chest.CoinChestDropChance))
        drops.emplace_back(std::string(Gval::CURRENCY_SOFT),
                           CalculateCurrencyAmount(chest.ChestCoinDropMin, chest.ChestCoinDropMax,
                                                   multiplier(config.CoinBaseMultiplier)));
    if (RandomNumberGenerator::IsPercentHit(chest.GemChestDropChance))
        drops.emplace_back(std::string(Gval::CURRENCY_HARD),
                           CalculateCurrencyAmount(chest.ChestGemDropMin, chest.ChestGemDropMax,
                                                   multiplier(config.GemBaseMultiplier)));
    return drops;
}

RGMResults DropTutorialBox(const PreDeterminedBoxConfigDTO& box) {
    RGMResults drops;
    // What the configuration calls a part's league is its quality.
    for (const PreDeterminedBoxCarPartsConfigDTO& part : box.TutorialBoxCarParts)
        drops.push_back(std::make_shared<CarPartDrop>(
            static_cast<CarPartType>(part.CarPartType), static_cast<CarPartSurfaceType>(part.CarPartSurface),
            static_cast<PartQuality>(part.CarPartLeague), static_cast<RarityId>(part.CarPartRarity), part.CarPartTier,
            part.CarPartDropChance, part.CarPartLevel, part.CarPartExperience));
    drops.push_back(std::make_shared<CurrencyDrop>(std::string(Gval::CURRENCY_SOFT), box.TutorialBoxCoins));
    drops.push_back(std::make_shared<CurrencyDrop>(std::string(Gval::CURRENCY_HARD), box.TutorialBoxGems));
    return drops;
}

}  // namespace vexa::LootGenerator
