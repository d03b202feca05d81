#pragma once

#include "backend/Rewards.h"
#include "career/CupCompetitorData.h"

namespace vexa {

// What a race has changed, for the screens that show it. All of it is paid and saved.
struct RaceSettlement {
    static constexpr int NoPlace = -1;  // stands in for a place when the player had nobody to beat

    CupRows Results;            // in finishing order, each with what the driver gained
    int PlayersPlace = 0;       // the index of the player's row in Results
    CupRows Standings;          // of the cup, with this race
    std::string RaceCounter;    // "2/3" in a cup's second race
    bool IsSingleRace = false;  // the cup has no other race
    bool IsLastRace = false;
    // These two are set after the cup's last race.
    int CupPlace = 0;  // the player's, from 0, or NoPlace
    std::vector<RewardDataDTO> CupRewards;

    // True when the player raced with friends and lost the link to them: nobody was beaten.
    bool IsAlone() const { return Results.size() == 1; }
};

}  // namespace vexa
