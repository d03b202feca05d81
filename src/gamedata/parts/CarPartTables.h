#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// The parts of one rarity. This table is an entry of a larger table. Each time that the larger table takes the entry,
// ResultCount parts drop, usually one.
//
// When GuaranteedCount is 0, the entry is taken by chance. Otherwise each call of the larger table's Result() takes the
// entry once, until it has been taken GuaranteedCount times. After that it is never taken again.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;  // without effect

    // For a crate. A crate calls the larger table's Result() only once, so all guaranteed parts must come in that call.
    // That is why `guaranteedCount` becomes the ResultCount, too.
    RarityTable(RarityId rarity, int guaranteedCount);
    RarityTable(RarityId rarity, double probability);  // without guaranteed parts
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
