#pragma once

#include "backend/LootConfig.h"
#include "gamedata/parts/LootGenerator.h"
#include "player/DropGenerator.h"

namespace vexa {

// How a crate spreads its car parts over the rarities. Each rarity has a weight, such as 3.25, and surely gets that
// many parts, rounded down. The fractions are chances for more parts. A BoosterPack has a fixed number of parts, for
// which all fractions compete. In a Royale crate, each fraction alone may bring one more.
enum class RarityDropLogic { BoosterPack, Royale };

// Draws what is in a crate: car parts, cosmetics, blueprints, coins and gems.
//
// A car part is of some quality, and each quality has three tiers. A true tier is counted through all qualities, from 0
// on.
namespace LootGenerator {

using PerRarity = std::array<int, RarityCount>;
using RarityWeights = std::array<double, RarityCount>;
using Table = std::shared_ptr<RGMTable>;  // an RGMTable draws things at random, by their weights

inline Table MasterCustomizationItemDropTable;  // cosmetics; made when first needed

PartQuality CalculateQualityFromTrueTier(int trueTier);
RarityId DropRarity(const RarityWeights& weights = DefaultRarityWeights);
// Draws any type, cars and cosmetics too.
int GetRandomCarPartType();
// Draws a type that is open in that league.
int GetRandomBoostPartType(int playerLeague);
// The weights of parts of the tiers 1, 2 and 3, for a player who is in one of these tiers himself.
std::vector<int> GetTierDropWeightsFromArray(int playerTier);

// Draws how many parts of each rarity the crate holds.
PerRarity GetCarPartRarityDrops(const LootBoxConfigDTO& chest, RarityDropLogic logic);
RarityWeights GetCarPartExpectedRarityDrops(const LootBoxConfigDTO& chest);
// The fewest and the most parts of that rarity that GetCarPartRarityDrops can draw.
int GetMinimumRarityDropAmount(RarityId rarity, const RarityWeights& expected, RarityDropLogic logic);
int GetMaximumRarityDropAmount(RarityId rarity, const RarityWeights& expected, int totalDrops, RarityDropLogic logic);

// A table that gives all parts of the crate in one draw.
Table GenerateCarPartDropTable(const LootBoxConfigDTO& chest, int playerTrueTier);
// Draws from `MasterCarPartDropTable` in gamedata/parts/LootGenerator.h; throws std::runtime_error before that is made.
RGMResults DropCarParts(int count);
std::shared_ptr<CarPartDrop> DropCarPart();
std::shared_ptr<CarPartDrop> DropCarPart(const Table& table, int count);  // the first of `count`

void GenerateCosmeticsItemMasterDropTable();
RGMEntry DropCustomizationItem();
RGMResults DropCustomizationItem(int count);
Table GenerateCosmeticsDropTable(const LootBoxConfigDTO& chest);

// How many come: the forced ones, and with a chance of `extraDropChance` (0 to 1) some more.
int GetSpecialItemDropAmount(int forcedDropAmount, double extraDropChance, int extraMinAmount, int extraMaxAmount);
int GetBlueprintDropAmount(const LootBoxConfigDTO& chest);
int GetPerkDropAmount(double expected);
// No rarity brings perks yet.
inline PerkList GeneratePerks(RarityId) { return NoPerks(); }

std::vector<CurrencyDrop> GetCurrencyDrop(const LootBoxConfigDTO& chest);
int CalculateCurrencyAmount(int min, int max, double multiplier);
// Always the same: parts, then coins, then gems.
RGMResults DropTutorialBox(const PreDeterminedBoxConfigDTO& box);

}  // namespace LootGenerator
}  // namespace vexa
