#pragma once

// Each league has three tiers. A true tier counts them through all leagues, so that one number tells league and tier.
namespace vexa::LeagueCalculatorOld {

inline constexpr int LEAGUE_TIER_COUNT = 3;
inline constexpr int MAX_TRUETIER = 19;  // six leagues, and one tier above them

// Tiers, leagues and the answer count from 1; with `return0Index`, the answer counts from 0.
int CalculatePlayerTrueTier(int leagueTier, int league, bool return0Index = false);
// These take a true tier that counts from 0.
int CalculateLeagueFromTrueTier(int trueTier);  // from 0, too
int GetTrueLeagueTierBorder(int trueTier);      // the trophies with which that tier ends

}  // namespace vexa::LeagueCalculatorOld
