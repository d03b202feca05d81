#pragma once

namespace vexa {

struct LeagueRankInfo {
    int rank = 0;  // -1 below the first
    float lastTrophyLimit = 0;
    float nextTrophyLimit = 0;
};

// Ranks without an end, each with its tiers: the more trophies, the wider they are.
class PlayerRankCalculator {
public:
    int GetPlayerRank(int trophies) const;      // from 0
    int GetPlayerTier(int trophies) const;      // within the rank, from 1
    int GetPlayerTrueRank(int trophies) const;  // all tiers counted through, from 1
    // Where so many trophies of one league stand, and the limits around them.
    LeagueRankInfo GetLeagueRankInfo(int leagueTrophies) const;
};

}  // namespace vexa
