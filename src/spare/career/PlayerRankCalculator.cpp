/*
 * Turns trophies into ranks and tiers by finding the band that holds them and dividing what lies
 * above its start by the band's step. GetPlayerTrueRank joins both results, while
 * GetLeagueRankInfo searches a separate list of limits. Nothing is stored, so calls can come in
 * any order.
 */
#include "spare/career/PlayerRankCalculator.h"

#include <algorithm>

#include "career/Leagues.h"

namespace vexa {

namespace {

struct Band {
    int FromTrophies, TrophiesPerRank, FirstRank;
};

// Must stay sorted by FromTrophies for the binary search. Each FirstRank continues the band before
// it: 10000 / 2500 = 4, then 4 + 20000 / 5000 = 8.
constexpr Band bands[] = {{0, 2500, 0}, {10000, 5000, 4}, {30000, 10000, 8}, {90000, 30000, 14}};
constexpr int TiersPerRank = 5;

const Band& BandOf(int trophies) {
    const auto* above = std::ranges::upper_bound(bands, trophies, {}, &Band::FromTrophies);
    return above == bands ? bands[0] : above[-1];
}

}  // namespace

int PlayerRankCalculator::GetPlayerRank(int trophies) const {
    const Band& band = BandOf(trophies);
    return band.FirstRank + (trophies - band.FromTrophies) / band.TrophiesPerRank;
}

int PlayerRankCalculator::GetPlayerTier(int trophies) const {
    const Band& band = BandOf(trophies);
    // With 12000 trophies, 2000 lie within rank 4. At 1000 a tier that is tier 3, and the true
    // rank is 4 * 5 + 3 = 23.
    const int trophiesInRank = (trophies - band.FromTrophies) % band.TrophiesPerRank;
    const int trophiesPerTier = band.TrophiesPerRank / TiersPerRank;
    return trophiesInRank / trophiesPerTier + 1;
}

int PlayerRankCalculator::GetPlayerTrueRank(int trophies) const {
    return GetPlayerRank(trophies) * TiersPerRank + GetPlayerTier(trophies);
}

LeagueRankInfo PlayerRankCalculator::GetLeagueRankInfo(int leagueTrophies) const {
    const auto& limits = Leagues::RacingLeagueTrophyLimits;
    const auto* next = std::ranges::upper_bound(limits, leagueTrophies);
    next = std::min(next, std::end(limits) - 1);  // only for safety: no player reaches the last limit
    const auto rank = static_cast<int>(next - limits) - 1;
    // The player's own rank begins at limits[rank]. But a LeagueRankInfo tells where the rank below it begins.
    const int previousRankAt = rank > 0 ? limits[rank - 1] : 0;
    return {rank, static_cast<float>(previousRankAt), static_cast<float>(*next)};
}

}  // namespace vexa
