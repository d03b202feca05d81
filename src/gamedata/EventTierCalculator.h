#pragma once

#include <vector>

namespace vexa {

// Cuts the participants of an event into tiers, the fastest first. Rewards and opponents go by them.
class EventTierCalculator {
public:
    std::vector<int> TiersByPosition;      // the tier of each participant, counted from 1
    std::vector<int> TierStartingIndexes;  // the slowest participant of each tier, from 0

    void CalculateEventTierPoolInfo(int poolSize);
    // Positions count from 1; 0 for one outside the pool.
    int CalculatePlayerEventTier(int playerPosition, int poolSize);
};

}  // namespace vexa
