#pragma once

#include <vector>

#include "gamedata/parts/CarPartData.h"

namespace vexa {

// What a part of one level, tier and league is worth.
struct PartStatsData {
    int Level = 0;             // from 1; level 0 has the lowest value, from which all others rise
    int Tier = 0, League = 0;  // from 0
    float Value = 0;
    int PowerLevel = 0;
};

// Spreads a range of part stats over leagues, tiers and levels by their weights.
struct CarPartStatsData {
    float MinStat = 0, MaxStat = 10;
    int PowerLevelMinStat = 1000, PowerLevelMaxStat = 9999;
    int PowerLevelMinimumStep = 1;  // from each entry to the next, the power rises by at least this much
    int LevelAmount = 258;          // in all tiers and leagues together
    std::vector<int> TierWeight, LevelWeight, LeagueWeight;
    std::vector<int> MaxLevelPerTierOnLeague;  // by league: how many levels its tiers have

    float TierWeightSum() const;
    float LeagueWeightSum() const;
    float GetLevelWeightSum(int leagueIndex) const;
    // How much higher an entry is than the one before it, when all entries together rise from `min` to `max`. Here,
    // level, tier and league all count from 1.
    float CalculateStep(int level, int tier, int league, float min, float max) const;
    std::vector<PartStatsData> GeneratePartStatsValues() const;
};

// The better the drivetrain's part, the closer to `maxValue`. Without a part it is `minValue`.
float CalculateTurningSpeed(const CarPartData* drivetrain, float maxValue, float minValue);

}  // namespace vexa
