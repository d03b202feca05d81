#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// The parts of one rarity: an entry of a larger table. A draw is a call of the larger table's Result(). When a draw
// takes this entry, ResultCount parts drop, usually one.
class RarityTable : public RGMTable {
public:
    RarityId Rarity;
    // This many draws take the entry, and later draws never do. With 0, chance decides.
    int GuaranteedCount = 0;
    int ExtraDropAmount = 0;  // without effect

    // For a crate, which draws only once: all `partCount` parts drop in that draw.
    RarityTable(RarityId rarity, int partCount);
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

// Says how often each kind of part is drawn within a rarity. Each list holds weights. A kind with the weight 0, or
// without a weight, is never drawn.
struct CarPartWeights {
    std::vector<int> Tiers;  // of the true tiers, from FirstTier on
    int FirstTier = 0;
    std::vector<int> Types;     // of each CarPartType
    std::vector<int> Surfaces;  // of each CarPartSurfaceType
    std::vector<int> Boosts;    // of each BoostSubType
    PartQuality (*QualityOf)(int trueTier);

    void AddParts(RarityTable& table) const;
};

}  // namespace vexa
