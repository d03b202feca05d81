#include "spare/gamedata/CarPartValueCalculator.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "backend/GameConfig.h"
#include "spare/gamedata/parts/PartConversions.h"

// A part has a quality, from rust to carbon. Each quality has three tiers, and each tier has levels. The true tier
// counts the tiers through all qualities, from 0. To fuse means to use up one part so that another one gains its
// experience.
namespace vexa {

static const CarPartValueCalculatorConfigDTO& Config() { return GameConfig::CarPartValueCalculatorConfig; }

static float Entry(const std::vector<float>& byIndex, int index) { return byIndex.at(static_cast<std::size_t>(index)); }
static float Entry(const std::vector<float>& byRarity, RarityId rarity) {
    return Entry(byRarity, static_cast<int>(rarity));
}

int CarPartValueCalculator::CalculateLevelStepExp(float trueTierExp, float rarityMultiplier) {
    const float steps = std::floor(trueTierExp / Config().TrueTierStepSize) + Config().TrueTierMinimumSteps;
    return static_cast<int>(std::floor(steps * trueTierExp * rarityMultiplier));
}

// The experience of a part that has just reached its level, or the next one.
int CarPartValueCalculator::CalculateLevelReq(const CarPartData& part, float rarityMultiplier, bool forNextLevel) {
    const float tierExp = Config().TrueTierBaseExp * static_cast<float>(part.TrueTier() + 1);
    const int level = forNextLevel ? part.Level + 1 : part.Level;
    return CalculateLevelStepExp(tierExp, rarityMultiplier) * level;
}

int CarPartValueCalculator::CalculateLevelReq(const CarPartData& part, RarityId rarity, bool forNextLevel) {
    return CalculateLevelReq(part, Entry(Config().FuseTargetRarityEffect, rarity), forNextLevel);
}

// Returns the target as it is after `sacrifice` was used up for it.
CarPartData CarPartValueCalculator::CalculateExpGiven(const CarPartData& target, const CarPartData& sacrifice) {
    constexpr bool ForItsLevel = false, ForNextLevel = true;
    // A part without experience of its own counts as one that has just reached its level.
    const auto worth = [](const CarPartData& part, const std::vector<float>& byRarity) {
        if (part.Experience != 0) return part.Experience;
        return CalculateLevelReq(part, Entry(byRarity, part.Rarity), ForItsLevel);
    };
    const int experience =
        worth(target, Config().FuseTargetRarityEffect) + worth(sacrifice, Config().FuseSacrificeRarityEffect);
    CarPartData fused = CopyCarPartData(target);
    const auto nextLevelAt = [&] { return CalculateLevelReq(fused, fused.Rarity, ForNextLevel); };
    if (experience >= nextLevelAt()) {
        // The first level comes as soon as its experience is reached. Even a part of the top level gets it.
        ++fused.Level;
        // Each further level comes only when its experience is exceeded, and only up to the top level.
        const int top = Config().LevelsPerTier.at(static_cast<std::size_t>(fused.PartQuality));
        while (fused.Level < top && experience > nextLevelAt()) ++fused.Level;
    }
    fused.Experience = experience;
    return fused;
}

int CarPartValueCalculator::CalculateTrueLevel(int partQualityIndex, int partTier, int partLevel) {
    const std::vector<int>& levels = Config().LevelsPerTier;
    int level = partLevel - 1;  // counted from 0
    for (int i = 0; i < partQualityIndex; ++i)
        level += levels.at(static_cast<std::size_t>(i)) * Config().PartTierAmount;
    return level + partTier * levels.at(static_cast<std::size_t>(partQualityIndex));
}

int CarPartValueCalculator::CalculateTotalWeight(const std::vector<int>& weights) {
    return std::accumulate(weights.begin(), weights.end(), 0);
}

// The price of one fusion, before the part's rarity is counted. CarPartBaselineCoinValue is a day's income, which pays
// for FusesToPayWithDailyIncome fusions of parts with average rarity. So the average rarity is divided out here.
float CarPartValueCalculator::CalculateFuseCostBaseline(const CarPartData& part) {
    return static_cast<float>(Config().CarPartBaselineCoinValue) /
           Entry(Config().FusesToPayWithDailyIncome, part.TrueTier()) / Config().WeightedAverageRarityMultiplier;
}

float CarPartValueCalculator::CalculateSellValueBaseline(const CarPartData& part) {
    return CalculateFuseCostBaseline(part) / Entry(Config().SellsToFuse, part.TrueTier());
}

static float LevelFactor(const CarPartData& part) {
    return Config().IncreasePerLevel * static_cast<float>(part.Level - 1) + 1;
}

int CarPartValueCalculator::CalculateFuseCost(const CarPartData& part) {
    return static_cast<int>(std::ceil(CalculateFuseCostBaseline(part) * LevelFactor(part) *
                                      Entry(Config().FuseCostRarityEffect, part.Rarity)));
}

int CarPartValueCalculator::CalculateSellValue(const CarPartData& part) {
    return static_cast<int>(std::floor(CalculateSellValueBaseline(part) * LevelFactor(part) *
                                       Entry(Config().SellValueRarityEffect, part.Rarity)));
}

// The experience that a player must exceed for each of his levels, from 1 on. The first levels are set by hand. Each
// later level adds a power of its number to the experience of the level before. The power is rounded down twice: to a
// multiple of PartLevelUpExp, and then to a multiple of 10.
std::vector<float> CarPartValueCalculator::ExpRequirements() {
    std::vector<float> requirements = Config().PredeterminedLevelExpRequirements;
    const int step = std::max(1, Config().PartLevelUpExp);
    for (int level = static_cast<int>(requirements.size()) + 1; level < Config().ConstantExpRequirementLevelThreshold;
         ++level) {
        const float power = std::pow(static_cast<float>(level), static_cast<float>(Config().ExpPower));
        const int wholeSteps = static_cast<int>(power / static_cast<float>(step)) * step;
        const int wholeTens = wholeSteps / 10 * 10;
        const float levelBefore = requirements.empty() ? 0 : requirements.back();
        requirements.push_back(levelBefore + static_cast<float>(wholeTens));
    }
    return requirements;
}

int CarPartValueCalculator::CalculatePlayerLevel(float currentExp) {
    const std::vector<float> requirements = ExpRequirements();
    const auto reached = std::ranges::count_if(requirements, [=](float each) { return each < currentExp; });
    return std::max(1, static_cast<int>(reached));
}

// Two true tiers are exceptions on purpose: a part of tier 3 counts as one of the next league, and a part of tier 5 as
// one of the league before.
int CarPartValueCalculator::CalculateExpGainedLevelUp(int partLeague, int trueTier, int partRarity) {
    int league = partLeague;
    if (trueTier == 3) ++league;
    if (trueTier == 5) --league;
    return static_cast<int>(std::floor(Entry(Config().PartLevelUpRarityMultiplier, partRarity) *
                                       static_cast<float>(Config().PartLevelUpExp * league)));
}

}  // namespace vexa
