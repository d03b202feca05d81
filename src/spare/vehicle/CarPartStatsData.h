#pragma once

#include <vector>

#include "gamedata/parts/CarPartData.h"

namespace vexa {

struct PartStatsData {
    int Level = 0, Tier = 0, League = 0;
    float Value = 0;
    int PowerLevel = 0;
};

// Spreads a range of part stats over leagues, tiers and levels by their weights.
struct CarPartStatsData {
    float MinStat = 0, MaxStat = 10;
    int PowerLevelMinStat = 1000, PowerLevelMaxStat = 9999;
    int PowerLevelMinimumStep = 1;
    int LevelAmount = 258;  // entries for which minimum steps are kept back
    std::vector<int> TierWeight, LevelWeight, LeagueWeight;
    std::vector<int> MaxLevelPerTierOnLeague;  // at most as many as there are level weights

    float TierWeightSum() const;
    float LeagueWeightSum() const;
    float GetLevelWeightSum(int leagueIndex) const;
    // Level, tier and league count from 1.
    float CalculateStep(int level, int tier, int league, float min, float max) const;
    std::vector<PartStatsData> GeneratePartStatsValues() const;
};

// Between the two values, by how good the drivetrain's part is. Without one it is the lower.
float CalculateTurningSpeed(const CarPartData* drivetrain, float maxValue, float minValue);

}  // namespace vexa
