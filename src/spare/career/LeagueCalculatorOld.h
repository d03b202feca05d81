#pragma once

// Each league has three tiers. A true tier is a tier's number when the tiers of all leagues are counted in one row, so
// it tells both the league and the tier.
namespace vexa::LeagueCalculatorOld {

inline constexpr int LEAGUE_TIER_COUNT = 3;
inline constexpr int MAX_TRUETIER = 19;  // six leagues, and one tier above them

// `leagueTier`, `league` and the result count from 1. With `return0Index`, the result counts from 0.
int CalculatePlayerTrueTier(int leagueTier, int league, bool return0Index = false);
// In the next two functions, `trueTier` counts from 0.
int CalculateLeagueFromTrueTier(int trueTier);  // the returned league counts from 0, too
int GetTrueLeagueTierBorder(int trueTier);      // returns the number of trophies at which that tier ends

}  // namespace vexa::LeagueCalculatorOld
