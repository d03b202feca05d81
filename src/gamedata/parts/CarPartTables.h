#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// The parts of one rarity, as an entry of a larger table, from which parts are drawn. If GuaranteedCount is 0, chance
// decides whether a draw takes this entry. Otherwise every draw takes the entry until it was taken GuaranteedCount
// times, and no later draw takes it. Each time, the entry gives as many parts as its ResultCount says, which is usually
// one.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;  // without effect

    // For a crate, whose larger table is drawn only once. So this entry gives all `guaranteedCount` parts in one draw.
    RarityTable(RarityId rarity, int guaranteedCount);
    RarityTable(RarityId rarity, double probability);
    RarityTable(RarityId rarity, int guaranteedCount, int extraDropAmount, double probability);

    void OnResultHit() override;

private:
    int _timesTaken = 0;
    bool _isExhausted = false;
};

// Parts of one true tier. Each quality has three tiers, and the true tier counts the tiers of all qualities in a row.
class ItemTierTable : public RGMTable {
public:
    int Tier;
    int Id;  // the tier again, for logs

    explicit ItemTierTable(int tier, double probability = 1, bool unique = false, bool alwaysDrops = false);
    // The table with all its entries, for logs.
    std::string Text() const override;
};

// Parts of one type.
class CarPartTable : public RGMTable {
public:
    vexa::CarPartType CarPartType;

    CarPartTable(vexa::CarPartType type, double probability);
};

// Says how often each kind of part is drawn within a rarity. Each list holds the weights for one property of the parts.
// The first weight in Tiers is for the true tier FirstTier, the second for the next tier, and so on. The other lists
// begin with the first value of CarPartType, CarPartSurfaceType and BoostSubType. A value for which its list has no
// weight is never drawn.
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
