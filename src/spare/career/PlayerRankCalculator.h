#pragma once

namespace vexa {

struct LeagueRankInfo {
    int rank = 0;               // -1 below the first
    float lastTrophyLimit = 0;  // where the rank before this one begins
    float nextTrophyLimit = 0;  // where the next rank begins
};

// Ranks never end, and each has five tiers. The higher a rank, the more trophies it spans.
class PlayerRankCalculator {
public:
    int GetPlayerRank(int trophies) const;      // from 0
    int GetPlayerTier(int trophies) const;      // within the rank, from 1
    int GetPlayerTrueRank(int trophies) const;  // all tiers counted through, from 1
    // The rank that a player has reached in one league.
    LeagueRankInfo GetLeagueRankInfo(int leagueTrophies) const;
};

}  // namespace vexa
