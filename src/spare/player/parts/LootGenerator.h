#pragma once

#include "backend/LootConfig.h"
#include "gamedata/parts/LootGenerator.h"
#include "player/DropGenerator.h"

namespace vexa {

// How a crate spreads its car parts over the rarities. Each rarity has a weight. With a weight of 3.25, a rarity gets 3
// parts for certain, and the fraction 0.25 is a chance for more:
// - BoosterPack: the crate holds a fixed number of parts. The parts that are still missing are drawn one by one, and a
//   rarity with a larger fraction is drawn more often.
// - Royale: each rarity draws for itself whether it gets one more part.
enum class RarityDropLogic { BoosterPack, Royale };

// Draws what is in a crate: car parts, cosmetics, blueprints, coins and gems.
//
// Besides its rarity, each car part has a quality, from Rust to Carbon. Each quality has three tiers: 1, 2 and 3. A
// "true tier" is one number for quality and tier: 0 to 2 are the tiers of Rust, 3 to 5 are the tiers of the next
// quality, and so on.
namespace LootGenerator {

using PerRarity = std::array<int, RarityCount>;
using RarityWeights = std::array<double, RarityCount>;
using Table = std::shared_ptr<RGMTable>;  // an RGMTable draws things at random, by their weights

inline Table MasterCustomizationItemDropTable;  // cosmetics; made when first needed

PartQuality CalculateQualityFromTrueTier(int trueTier);
RarityId DropRarity(const RarityWeights& weights = DefaultRarityWeights);
// Draws the number of a CarPartType. Car and Cosmetic can be drawn, too.
int GetRandomCarPartType();
// Draws the number of a BoostSubType that is open in the player's league.
int GetRandomBoostPartType(int playerLeague);
// Three weights: how often parts of tier 1, 2 and 3 are drawn. They depend on the player's own tier, also 1, 2 or 3.
std::vector<int> GetTierDropWeightsFromArray(int playerTier);

// Draws how many parts of each rarity the crate holds.
PerRarity GetCarPartRarityDrops(const LootBoxConfigDTO& chest, RarityDropLogic logic);
// The weights of the rarities in this crate: see RarityDropLogic.
RarityWeights GetCarPartExpectedRarityDrops(const LootBoxConfigDTO& chest);
// The fewest and the most parts of a rarity that a crate can hold. `expected` are the weights of the crate's rarities.
int GetMinimumRarityDropAmount(RarityId rarity, const RarityWeights& expected, RarityDropLogic logic);
int GetMaximumRarityDropAmount(RarityId rarity, const RarityWeights& expected, int totalDrops, RarityDropLogic logic);

// A table that gives all parts of the crate in one draw.
Table GenerateCarPartDropTable(const LootBoxConfigDTO& chest, int playerTrueTier);
// Draws from `MasterCarPartDropTable` in gamedata/parts/LootGenerator.h. Throws std::runtime_error when that table
// hasn't been made yet.
RGMResults DropCarParts(int count);
std::shared_ptr<CarPartDrop> DropCarPart();
// Returns only the first of the `count` parts that it draws, so a `count` of 1 is enough.
std::shared_ptr<CarPartDrop> DropCarPart(const Table& table, int count);

void GenerateCosmeticsItemMasterDropTable();
RGMEntry DropCustomizationItem();
RGMResults DropCustomizationItem(int count);
Table GenerateCosmeticsDropTable(const LootBoxConfigDTO& chest);

// How many special items the crate holds: `forcedDropAmount`, and sometimes `extraMinAmount` to `extraMaxAmount` more.
// `extraDropChance` is the chance for these extra items, from 0 to 1.
int GetSpecialItemDropAmount(int forcedDropAmount, double extraDropChance, int extraMinAmount, int extraMaxAmount);
int GetBlueprintDropAmount(const LootBoxConfigDTO& chest);
// Draws a number of perks that is `expected` on average: 2.25 gives mostly 2, and sometimes 3.
int GetPerkDropAmount(double expected);
// No rarity brings perks yet.
inline PerkList GeneratePerks(RarityId) { return NoPerks(); }

std::vector<CurrencyDrop> GetCurrencyDrop(const LootBoxConfigDTO& chest);
// Draws an amount from `min` to `max`, and multiplies it.
int CalculateCurrencyAmount(int min, int max, double multiplier);
// Returns what the tutorial's crate holds: first its parts, then coins, then gems. Nothing of that is left to chance.
RGMResults DropTutorialBox(const PreDeterminedBoxConfigDTO& box);

}  // namespace LootGenerator
}  // namespace vexa
