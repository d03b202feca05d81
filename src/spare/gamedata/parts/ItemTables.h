#pragma once

#include "gamedata/parts/CarPartTables.h"

// Tables for crates that hold parts with tiers. The crates that the game has today hold cards instead.
namespace vexa {

class PerkRarityTable : public RarityTable {
public:
    PerkRarityTable(RarityId rarity, int totalDropCount) : RarityTable(rarity, totalDropCount) {}
};

// Perks: first the guaranteed ones come, then extra ones by chance, then none. Without guaranteed ones there are no
// extras.
class PerkTable : public RGMTable {
public:
    int GuaranteedDropCount;
    int ExtraDropAmount;
    int StrengthPoints;  // of the perks; nothing reads it yet

    PerkTable(int strengthPoints, int dropCount, int extraDropMaximum, double extraDropChance);

    void OnResultHit() override;

private:
    int _count = 0;            // how many guaranteed perks have come; then how many extra ones
    bool _isAtExtras = false;  // all guaranteed perks have come
};

// Gives nothing: no material is planned yet.
class MaterialTable : public RGMTable {
public:
    PartQuality Quality;

    explicit MaterialTable(PartQuality quality, double probability = 1, bool unique = false, bool alwaysDrops = false);
};

class StickerTable : public RGMTable {
public:
    StickerTable(double probability, bool unique, bool alwaysDrops);
};

class CarBodyKitTable : public RGMTable {
public:
    CarBodyKitTable(double probability, bool unique, bool alwaysDrops);
};

class CarShaderTable : public RGMTable {
public:
    CarShaderTable(double probability, bool unique, bool alwaysDrops);
};

class TrackblockTable : public RGMTable {
public:
    TrackblockTable();
};

// Gives nothing: no blueprint is planned yet.
class BlueprintTable : public RGMTable {};

}  // namespace vexa
