#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// Parts of one rarity. Without a GuaranteedCount, the table drops by its weight. With one, it drops in each draw until
// it has dropped that often, and then never again.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;  // without effect

    // For a crate, which draws from the table only once: that brings all `guaranteedCount` parts together.
    RarityTable(RarityId rarity, int guaranteedCount);
    RarityTable(RarityId rarity, double probability);
    RarityTable(RarityId rarity, int guaranteedCount, int extraDropAmount, double probability);

    void OnResultHit() override;

private:
    int _count = 0;
    bool _isExhausted = false;
};

// Parts of one true tier: the tier as it is counted through all qualities.
class ItemTierTable : public RGMTable {
public:
    int Tier;
    int Id;  // the tier again, for logs

    explicit ItemTierTable(int tier, double probability = 1, bool unique = false, bool alwaysDrops = false);
    // The table with all its entries, for logs.
    std::string Text() const override;
};

class CarPartTable : public RGMTable {
public:
    vexa::CarPartType CarPartType;

    CarPartTable(vexa::CarPartType type, double probability);
};

// How the parts of a rarity spread over true tiers, types, grounds and kinds of boost. Each list holds
// weights, one for each value: Tiers from FirstTier on, the others from the first value on. Values beyond the end of
// their list don't drop.
struct CarPartWeights {
    std::vector<int> Tiers;
    int FirstTier = 0;
    std::vector<int> Types;
    std::vector<int> Surfaces;
    std::vector<int> Boosts;
    PartQuality (*QualityOf)(int trueTier);

    void AddParts(RarityTable& table) const;
};

}  // namespace vexa
