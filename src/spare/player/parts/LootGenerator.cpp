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

// Weights of tiers, by how far they lie above the player's own. Those below it count back from the end.
static constexpr int BaseLeagueTierWeights[] = {125, 5, 0, 0, 0, 5, 20, 40, 80};
static constexpr std::size_t LastLeague = 6;
static constexpr int ExactBoxType = 2;  // its coins and gems aren't multiplied

static int RoundDown(double value) { return static_cast<int>(std::floor(value)); }
static int RoundUp(double value) { return static_cast<int>(std::ceil(value)); }

PartQuality CalculateQualityFromTrueTier(int trueTier) {
    return static_cast<PartQuality>(std::clamp(trueTier, 0, CARPART_MAX_TIER - 1) / TiersPerQuality);
}

RarityId DropRarity(const RarityWeights& weights) {
    return DropGenerator().DropRarity({weights.begin(), weights.end()});
}

int GetRandomCarPartType() { return RandomNumberGenerator::GetIntValue(Enum<CarPartType>::Count()); }

// How many kinds a league has opened, of those that there are.
template <class Kind>
static int Available(const std::vector<int>& byLeague, std::size_t league) {
    return std::clamp(league < byLeague.size() ? byLeague[league] : 1, 1, Enum<Kind>::Count());
}

int GetRandomBoostPartType(int playerLeague) {
    return RandomNumberGenerator::GetIntValue(Available<BoostSubType>(
        GameConfig::LootBoxGeneralConfig.BoostCarPartMaxSubTypeAvailable, static_cast<std::size_t>(playerLeague)));
}

std::vector<int> GetTierDropWeightsFromArray(int playerTier) {
    std::vector<int> byTier =
        RotateArrayRight<int>({std::begin(BaseLeagueTierWeights), std::end(BaseLeagueTierWeights)}, playerTier - 1);
    byTier.resize(TiersPerQuality);
    return byTier;
}

RarityWeights GetCarPartExpectedRarityDrops(const LootBoxConfigDTO& chest) {
    RarityWeights weights{};
    std::copy_n(chest.CarPartRarityWeights.begin(), std::min(chest.CarPartRarityWeights.size(), weights.size()),
                weights.begin());
    return weights;
}

// Each rarity surely gets the whole part of its weight. By their fractions the rarities then share the remaining parts.
static PerRarity DropBoosterPack(RarityWeights weights, int parts) {
    PerRarity counts{};
    for (std::size_t i = 0; i < weights.size(); ++i) {
        counts[i] = RoundDown(weights[i]);
        weights[i] -= counts[i];
    }
    const double total = std::accumulate(weights.begin(), weights.end(), 0.0);
    for (int left = parts - std::accumulate(counts.begin(), counts.end(), 0); left > 0; --left) {
        const double drawn = RandomNumberGenerator::GetDoubleValue(total);
        double sum = weights[0];
        std::size_t rarity = 0;
        while (sum < drawn && rarity + 1 < weights.size()) sum += weights[++rarity];
        ++counts[rarity];
    }
    return counts;
}

// Each rarity gets the whole part of its weight, and by its fraction perhaps one more. The rarest draws first: a common
// part is likelier for each fraction that brought nothing, and less likely for each that did.
static PerRarity DropRoyale(RarityWeights weights, double parts) {
    PerRarity counts{};
    for (double& weight : weights) weight *= parts;
    for (std::size_t i = weights.size(); i-- > 0;) {
        counts[i] = RoundDown(weights[i]);
        const double fraction = weights[i] - counts[i];
        if (fraction <= 0) continue;
        const bool isHit = RandomNumberGenerator::GetDoubleValue(1) <= fraction;
        counts[i] += isHit;
        weights[0] = std::max(0.0, weights[0] + (isHit ? -fraction : fraction));
    }
    return counts;
}

PerRarity GetCarPartRarityDrops(const LootBoxConfigDTO& chest, RarityDropLogic logic) {
    const double parts =
        chest.ChestTypeMultiplierCarParts * GameConfig::LootBoxGeneralConfig.CarPartGeneralDropAmountMultiplier;
    const RarityWeights weights = GetCarPartExpectedRarityDrops(chest);
    return logic == RarityDropLogic::Royale ? DropRoyale(weights, parts) : DropBoosterPack(weights, RoundDown(parts));
}

static double SumOf(const RarityWeights& expected, int (*rounded)(double)) {
    return std::accumulate(expected.begin(), expected.end(), 0.0,
                           [=](double sum, double each) { return sum + rounded(each); });
}

// In a royale draw the common parts get what the others leave: the least when all others are rounded up, and the most
// when they are rounded down.
int GetMinimumRarityDropAmount(RarityId rarity, const RarityWeights& expected, RarityDropLogic logic) {
    const double own = expected[static_cast<std::size_t>(rarity)];
    if (logic == RarityDropLogic::BoosterPack || rarity != RarityId::Common) return std::max(RoundDown(own), 0);
    const double all = std::accumulate(expected.begin(), expected.end(), 0.0);
    return std::max(RoundDown(all) - RoundDown(SumOf(expected, RoundUp) - RoundUp(own)), 0);
}

int GetMaximumRarityDropAmount(RarityId rarity, const RarityWeights& expected, int totalDrops, RarityDropLogic logic) {
    const double own = expected[static_cast<std::size_t>(rarity)];
    if (logic == RarityDropLogic::BoosterPack)
        return totalDrops + RoundDown(own) - RoundDown(SumOf(expected, RoundDown));
    if (rarity != RarityId::Common) return RoundUp(own);
    const double all = std::accumulate(expected.begin(), expected.end(), 0.0);
    return RoundUp(all) - RoundDown(SumOf(expected, RoundDown) - RoundDown(own));
}

// The weights are the same for all players: the first ones of the last league, as many as kinds are open there.
template <class Kind>
static std::vector<int> OpenWeights(const std::vector<std::vector<int>>& byLeague, const std::vector<int>& available) {
    std::vector<int> weights = byLeague.size() > LastLeague ? byLeague[LastLeague] : std::vector<int>();
    weights.resize(static_cast<std::size_t>(Available<Kind>(available, LastLeague)));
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
    for (std::size_t i = 0; i < counts.size(); ++i) {
        const auto table = std::make_shared<RarityTable>(static_cast<RarityId>(i), counts[i]);
        weights.AddParts(*table);
        root->AddEntry(table);
    }
    // This number has no effect: tables with parts to give always drop, and empty ones have no weight.
    root->ResultCount = static_cast<int>(std::ranges::count(root->Contents(), false, &RGMObject::AlwaysDrops));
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
std::shared_ptr<CarPartDrop> DropCarPart(const Table& table, int count) {
    return First(Draw(table, count, "Custom table is null"));
}

static Table CosmeticsTable() {
    constexpr double Weight = 1;  // all kinds come equally often
    constexpr bool IsUnique = false, AlwaysDrops = false;
    auto table = std::make_shared<RGMTable>();
    table->AddEntry(std::make_shared<StickerTable>(Weight, IsUnique, AlwaysDrops));
    table->AddEntry(std::make_shared<CarBodyKitTable>(Weight, IsUnique, AlwaysDrops));
    table->AddEntry(std::make_shared<CarShaderTable>(Weight, IsUnique, AlwaysDrops));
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
    const double fraction = expected - RoundDown(expected);
    return RoundDown(expected) + (fraction > 0 && RandomNumberGenerator::GetDoubleValue(1) <= fraction);
}

int CalculateCurrencyAmount(int min, int max, double multiplier) {
    return RoundDown(RandomNumberGenerator::GetIntValue(min, max + 1) * multiplier);
}

std::vector<CurrencyDrop> GetCurrencyDrop(const LootBoxConfigDTO& chest) {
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
