#pragma once

// Tiers counted through all leagues, three to each: a true tier is one number for both.
namespace vexa::LeagueCalculatorOld {

inline constexpr int LEAGUE_TIER_COUNT = 3;
inline constexpr int MAX_TRUETIER = 19;

// The tier among those of all leagues, counted from 1, or from 0 when asked to.
int CalculatePlayerTrueTier(int leagueTier, int league, bool return0Index = false);
// These take a true tier that is counted from 0.
int CalculateLeagueFromTrueTier(int trueTier);
int GetTrueLeagueTierBorder(int trueTier);  // trophies

}  // namespace vexa::LeagueCalculatorOld
