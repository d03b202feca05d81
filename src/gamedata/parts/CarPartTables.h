#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// Parts of one rarity. With guaranteed ones it always drops, until it was hit that often; from then on it gives
// nothing.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;

    // Each hit gives all of them.
    RarityTable(RarityId rarity, int guaranteedCount);
    RarityTable(RarityId rarity, double probability);
    RarityTable(RarityId rarity, int guaranteedCount, int extraDropAmount, double probability);

    void OnResultHit() override;

private:
    int _count = 0;
    bool _isExhausted = false;
};

// Parts of one true tier.
class ItemTierTable : public RGMTable {
public:
    int Tier;
    int Id;

    explicit ItemTierTable(int tier, double probability = 1, bool unique = false, bool alwaysDrops = false);
    // The table with all its entries, for logs.
    std::string Text() const override;
};

class CarPartTable : public RGMTable {
public:
    vexa::CarPartType CarPartType;

    CarPartTable(vexa::CarPartType type, double probability);
};

// How the parts of a rarity spread over true tiers, types, grounds and kinds of boost. Lists begin with the first
// value; what stands in none of them doesn't drop.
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
