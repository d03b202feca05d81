#pragma once

namespace vexa {

struct LeagueRankInfo {
    int rank = 0;               // -1 below the first
    float lastTrophyLimit = 0;  // where the previous rank begins, not this one
    float nextTrophyLimit = 0;  // where the next rank begins
};

// There is no highest rank. Each has five tiers. The higher ranks span more trophies.
class PlayerRankCalculator {
public:
    int GetPlayerRank(int trophies) const;      // from 0
    int GetPlayerTier(int trophies) const;      // within the rank, from 1
    int GetPlayerTrueRank(int trophies) const;  // all tiers counted through, from 1
    // The rank that a player has reached in one league: on another scale, which ends and has no tiers.
    LeagueRankInfo GetLeagueRankInfo(int leagueTrophies) const;
};

}  // namespace vexa
