#pragma once

#include "gamedata/parts/CarPartTables.h"

// Tables for crates that hold parts with tiers. The crates that the game has today hold cards instead.
namespace vexa {

class PerkRarityTable : public RarityTable {
public:
    PerkRarityTable(RarityId rarity, int totalDropCount) : RarityTable(rarity, totalDropCount) {}
};

// Gives perks: first the guaranteed perks, then extra perks by chance, and then nothing more. A table without
// guaranteed perks gives no extra perks either.
class PerkTable : public RGMTable {
public:
    int GuaranteedDropCount;
    int ExtraDropAmount;
    int StrengthPoints;  // of the perks; nothing reads it yet

    PerkTable(int strengthPoints, int guaranteedDropCount, int extraDropAmount, double extraDropChance);

    void OnResultHit() override;

private:
    bool _isAtExtras = false;  // the table has given all guaranteed perks, and now gives extra ones
    int _drops = 0;            // how often the table has dropped; counted anew for the extra perks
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
