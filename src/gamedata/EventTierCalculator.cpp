#include "gamedata/EventTierCalculator.h"

#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"

namespace vexa {

// The participants of an event, its pool, stand in a list, the fastest first. The list is cut into tiers, and tier 1
// has the fastest drivers. A driver who gets faster climbs from tier to tier.

void EventTierCalculator::CalculateEventTierPoolInfo(int poolSize) {
    TiersByPosition.clear();
    TierStartingIndexes.clear();
    const EventTierCalculatorConfig& shares = GameConfig::EventTierCalculatorConfig;
    int placed = 0;
    for (std::size_t tier = 0; tier < shares.TierDistributionPercentages.size(); ++tier) {
        const bool isOfAll = tier < shares.CalculatedFromFullPoolSize.size() && shares.CalculatedFromFullPoolSize[tier];
        const int whole = isOfAll ? poolSize : poolSize - placed;  // participants of whom the tier takes a share
        // Rounded up: a small pool may be used up before the last tiers, whose size then is 0 or less.
        const int size =
            static_cast<int>(std::ceil(shares.TierDistributionPercentages[tier] * static_cast<float>(whole)));
        placed += size;
        TiersByPosition.insert(TiersByPosition.end(), static_cast<std::size_t>(std::max(size, 0)),
                               static_cast<int>(tier) + 1);
        // A driver who climbs into this tier starts at the tier's slowest place. That is the last entry of the list
        // now, because the slower tiers aren't in it yet.
        const int slowest = static_cast<int>(TiersByPosition.size()) - 1;
        TierStartingIndexes.push_back(slowest);
    }
}

int EventTierCalculator::CalculatePlayerEventTier(int playerPosition, int poolSize) {
    if (poolSize <= 0) return 0;
    CalculateEventTierPoolInfo(poolSize);
    const auto index = static_cast<std::size_t>(playerPosition - 1);
    return playerPosition > 0 && index < TiersByPosition.size() ? TiersByPosition[index] : 0;
}

}  // namespace vexa
