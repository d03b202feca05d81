/*
 * Turns weights for leagues, tiers and levels into a rising table of part values and power levels,
 * and works out a turning speed from a drivetrain part. GeneratePartStatsValues walks the leagues,
 * tiers and levels in order and adds to the previous entry what CalculateStep returns. That step
 * is the entry's share of the whole range, so its weight is divided by the sums of the weights.
 */
#include "spare/vehicle/CarPartStatsData.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/values/OrvelDebug.h"

namespace vexa {

static std::size_t Index(int number) { return static_cast<std::size_t>(number); }

float CarPartStatsData::TierWeightSum() const {
    return static_cast<float>(std::accumulate(TierWeight.begin(), TierWeight.end(), 0));
}

float CarPartStatsData::LeagueWeightSum() const {
    return static_cast<float>(std::accumulate(LeagueWeight.begin(), LeagueWeight.end(), 0));
}

float CarPartStatsData::GetLevelWeightSum(int leagueIndex) const {
    // Leagues may differ in their number of levels, so only the weights of the levels that this
    // league has are summed. LevelWeight needs at least that many entries.
    const int levels = MaxLevelPerTierOnLeague.at(Index(leagueIndex));
    return static_cast<float>(std::accumulate(LevelWeight.begin(), LevelWeight.begin() + levels, 0));
}

float CarPartStatsData::CalculateStep(int level, int tier, int league, float min, float max) const {
    // With league weights 1 and 3, two tiers of weight 1 and two levels of weight 1, a step in
    // league 2 is 3 / (4 * 2 * 2) of the range: 1.875 for 0 to 10.
    const int weight =
        LeagueWeight.at(Index(league - 1)) * TierWeight.at(Index(tier - 1)) * LevelWeight.at(Index(level - 1));
    return (max - min) * static_cast<float>(weight) /
           (LeagueWeightSum() * TierWeightSum() * GetLevelWeightSum(league - 1));
}

std::vector<PartStatsData> CarPartStatsData::GeneratePartStatsValues() const {
    std::vector<PartStatsData> entries{{0, 0, 0, MinStat, PowerLevelMinStat}};
    // From each entry to the next, the power rises by at least PowerLevelMinimumStep. The weights only spread the power
    // that is left when all these minimum steps are taken off.
    const float highest = static_cast<float>(PowerLevelMaxStat - LevelAmount * PowerLevelMinimumStep);
    for (int league = 0; league < static_cast<int>(LeagueWeight.size()); ++league) {
        for (int tier = 0; tier < static_cast<int>(TierWeight.size()); ++tier) {
            for (int level = 1; level <= MaxLevelPerTierOnLeague.at(Index(league)); ++level) {
                // This refers into the vector, so it must be read before push_back, which may move
                // the entries.
                const PartStatsData& last = entries.back();
                const float value = last.Value + CalculateStep(level, tier + 1, league + 1, MinStat, MaxStat);
                const float riseByWeight = std::nearbyint(
                    CalculateStep(level, tier + 1, league + 1, static_cast<float>(PowerLevelMinStat), highest));
                const int power = last.PowerLevel + static_cast<int>(riseByWeight) + PowerLevelMinimumStep;
                entries.push_back({level, tier, league, value, std::min(PowerLevelMaxStat, power)});
            }
        }
    }
    // Each rise was rounded to a whole number, so the sum can miss the maximum by a little. The
    // last entry is set to it exactly.
    entries.back().PowerLevel = PowerLevelMaxStat;
    return entries;
}

float CalculateTurningSpeed(const CarPartData* drivetrain, float maxValue, float minValue) {
    if (!drivetrain) {
        OrvelDebug::Log("CarPartData is null! Setting default value.");
        return minValue;
    }
    // A part's worth is counted in levels: a tier is worth ten levels, and a quality fifty.
    constexpr float HighestWorth = 300;
    // Quality 2, tier 3 and level 4 give 100 + 30 + 3 = 133. Level 1 adds nothing.
    const int worth =
        static_cast<int>(drivetrain->PartQuality) * 50 + drivetrain->ItemTier * 10 + drivetrain->Level - 1;
    // A worth of 0 gives minValue and one of 300 gives maxValue; 150 lies halfway between them.
    return (maxValue - minValue) / HighestWorth * static_cast<float>(worth) + minValue;
}

}  // namespace vexa
