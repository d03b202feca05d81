#pragma once

namespace vexa {

struct LeagueRankInfo {
    int rank = 0;               // from 0; -1 for a player who hasn't reached the first rank
    float lastTrophyLimit = 0;  // the trophies at which the rank before `rank` begins, not `rank` itself
    float nextTrophyLimit = 0;  // the trophies at which the rank after `rank` begins
};

// Tells a player's rank by his trophies. There is no highest rank. Each rank has five tiers, and higher ranks span more
// trophies. The ranks within a league are different ones: see GetLeagueRankInfo.
class PlayerRankCalculator {
public:
    int GetPlayerRank(int trophies) const;      // from 0
    int GetPlayerTier(int trophies) const;      // within the rank, from 1
    int GetPlayerTrueRank(int trophies) const;  // the number of his tier among the tiers of all ranks, from 1
    // The rank that a player has reached within one league. There is a highest league rank, and league ranks have no
    // tiers.
    LeagueRankInfo GetLeagueRankInfo(int leagueTrophies) const;
};

}  // namespace vexa
