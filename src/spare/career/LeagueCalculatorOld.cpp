#include "spare/career/LeagueCalculatorOld.h"

#include <algorithm>

#include "backend/GameConfig.h"

namespace vexa::LeagueCalculatorOld {

int CalculatePlayerTrueTier(int leagueTier, int league, bool return0Index) {
    return std::clamp(leagueTier + (league - 1) * LEAGUE_TIER_COUNT, 1, MAX_TRUETIER) - (return0Index ? 1 : 0);
}

// The functions below count tiers and leagues from 0. They take the number of tiers of a league from the configuration,
// not from LEAGUE_TIER_COUNT.
static int TiersPerLeague() { return std::max(1, GameConfig::LeagueCalculatorConfig.LeagueTierAmount); }

int CalculateLeagueFromTrueTier(int trueTier) { return trueTier / TiersPerLeague(); }

int GetTrueLeagueTierBorder(int trueTier) {
    // This function reads the list as if it held the trophies at which each league starts. The list holds those at
    // which each tier starts, so the result is wrong. The game never calls this function.
    const std::vector<int>& starts = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    const int league = CalculateLeagueFromTrueTier(trueTier);
    const auto next = static_cast<std::size_t>(league + 1);
    if (next >= starts.size()) return starts.empty() ? 0 : starts.back();
    const int start = starts[next - 1], perTier = (starts[next] - start) / TiersPerLeague();
    const int tierInLeague = trueTier - league * TiersPerLeague();  // from 0
    return start + perTier * (tierInLeague + 1);
}

}  // namespace vexa::LeagueCalculatorOld
