#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// Parts of one rarity. With a guaranteed count, the table always drops until it was hit that often, and then gives
// nothing.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;

    // Each hit draws `guaranteedCount` parts.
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

// How the parts of a rarity spread over true tiers, types, grounds and kinds of boost. Each list begins with the weight
// of the first value; values beyond its end don't drop.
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
