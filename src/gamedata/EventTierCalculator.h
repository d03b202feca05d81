#pragma once

#include <vector>

namespace vexa {

// Cuts the participants of an event into tiers, the fastest first. Rewards and opponents depend on the tier.
class EventTierCalculator {
public:
    // The tier of each participant. Tiers count from 1.
    std::vector<int> TiersByPosition;
    // For each tier, the index in TiersByPosition of its slowest participant. A driver who climbs into the tier starts
    // at that place.
    std::vector<int> TierStartingIndexes;

    // Fills both lists.
    void CalculateEventTierPoolInfo(int poolSize);
    // Positions count from 1. Returns 0 for one outside the pool.
    int CalculatePlayerEventTier(int playerPosition, int poolSize);
};

}  // namespace vexa
