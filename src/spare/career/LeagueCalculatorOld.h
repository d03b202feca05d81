#pragma once

// Each league has three tiers. A true tier counts them through all leagues, so that one number tells league and tier.
namespace vexa::LeagueCalculatorOld {

inline constexpr int LEAGUE_TIER_COUNT = 3;
inline constexpr int MAX_TRUETIER = 19;

// Counts from 1, or from 0 when `return0Index` is set.
int CalculatePlayerTrueTier(int leagueTier, int league, bool return0Index = false);
// These take a true tier that is counted from 0.
int CalculateLeagueFromTrueTier(int trueTier);
int GetTrueLeagueTierBorder(int trueTier);  // the trophies with which that tier ends

}  // namespace vexa::LeagueCalculatorOld
