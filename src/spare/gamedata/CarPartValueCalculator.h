#pragma once

#include <vector>

#include "gamedata/parts/CarPartData.h"

namespace vexa {

// What car parts with tiers are worth: experience, fusing and selling. content/config/part-values.json has the numbers.
class CarPartValueCalculator {
public:
    // The true tier counts the tiers through all qualities. `manufacturerIndex` is the part's quality.
    static int CalculateTrueTier(int partTier, int manufacturerIndex) {
        return partTier + TiersPerQuality * manufacturerIndex;
    }
    // Experience from one level to the next. It grows with `trueTierExp`, which follows from the part's true tier.
    static int CalculateLevelStepExp(float trueTierExp, float rarityMultiplier);
    // Experience at which the part has its level, or at which it gets the next one.
    static int CalculateLevelReq(const CarPartData& part, float rarityMultiplier, bool forNextLevel);
    static int CalculateLevelReq(const CarPartData& part, RarityId rarity, bool forNextLevel);
    // Returns `target` as it is after `sacrifice` was fused into it.
    static CarPartData CalculateExpGiven(const CarPartData& target, const CarPartData& sacrifice);
    // The part's level, counted from 0 through all tiers and qualities.
    static int CalculateTrueLevel(int partQualityIndex, int partTier, int partLevel);
    static int CalculateTotalWeight(const std::vector<int>& weights);  // their sum
    // Coins. The baselines leave out what the part's level and rarity add.
    static float CalculateFuseCostBaseline(const CarPartData& part);
    static float CalculateSellValueBaseline(const CarPartData& part);
    static int CalculateFuseCost(const CarPartData& part);
    static int CalculateSellValue(const CarPartData& part);
    // The experience that a player must exceed for each of his levels, from 1 on. He gains it when his parts go up a
    // level.
    static std::vector<float> ExpRequirements();
    static int CalculatePlayerLevel(float currentExp);
    // The experience that a player gains when one of his parts goes up a level. It is more for parts of a higher league
    // or rarity. CarPartData holds no league, so the caller chooses it.
    static int CalculateExpGainedLevelUp(int partLeague, int trueTier, int partRarity);
};

}  // namespace vexa
