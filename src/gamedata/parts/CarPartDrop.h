#pragma once

#include "gamedata/LootTable.h"
#include "gamedata/parts/CarPartData.h"

namespace vexa {

enum class DropType { CarPart, Cosmetics, Special, Currency };
inline constexpr std::string_view DropTypeNames[] = {"CarPart", "Cosmetics", "Special", "Currency"};
constexpr std::span<const std::string_view> NamesOf(DropType) { return DropTypeNames; }

enum class BoostSubType { Kers, KersFull, NoS, DriftNoS };
inline constexpr std::string_view BoostSubTypeNames[] = {"Kers", "KersFull", "NoS", "DriftNoS"};
constexpr std::span<const std::string_view> NamesOf(BoostSubType) { return BoostSubTypeNames; }

// Something that a loot table of LootGenerator can drop.
class Drop : public RGMCreatableObject {
public:
    DropType ItemType;
    vexa::PartQuality PartQuality = vexa::PartQuality::Rust;
    RarityId Rarity = RarityId::Common;
    // The tier's number, counted through all qualities: 0 is the lowest tier of the lowest quality. Only car parts have
    // a tier: the 1 of all other drops means nothing.
    int DropTrueTier = 1;
    int Experience = 0;
    int Worth = 0;                             // unused
    vexa::Status Status = vexa::Status::None;  // whether the item is locked or a favourite

    explicit Drop(DropType type, double probability = 1, bool unique = false, bool alwaysDrops = false)
        : RGMCreatableObject(probability, unique, alwaysDrops), ItemType(type) {}

    virtual bool IsSameType(DropType type) const { return ItemType == type; }
    // Each of these functions compares only one thing: the type, the rarity, the quality or the tier.
    bool Equals(const Drop* other) const { return other && other->ItemType == ItemType; }
    bool Equals(RarityId rarity) const { return Rarity == rarity; }
    bool Equals(vexa::PartQuality quality) const { return PartQuality == quality; }
    bool Equals(int trueTier) const { return DropTrueTier == trueTier; }
};

class CarPartDrop : public Drop {
public:
    vexa::CarPartType CarPartType;
    int ItemTier;  // the tier within the part's quality
    vexa::CarPartSurfaceType CarPartSurfaceType;
    int Level;
    int SellValue = 0;  // unused, and so is FuseCost
    int FuseCost = 0;
    vexa::PartLocation PartLocation = vexa::PartLocation::Inventory;
    PerkList Perks = NoPerks();

    CarPartDrop(vexa::CarPartType type, vexa::CarPartSurfaceType surface, vexa::PartQuality quality, RarityId rarity,
                int trueTier, double probability, int level, int experience);
    RGMEntry CreateInstance() const override { return std::make_shared<CarPartDrop>(*this); }
    std::string Text() const override;
};

class BoostPartDrop : public CarPartDrop {
public:
    vexa::BoostSubType BoostSubType;

    explicit BoostPartDrop(vexa::CarPartType type = vexa::CarPartType::Boost,
                           vexa::CarPartSurfaceType surface = vexa::CarPartSurfaceType::Tarmac,
                           vexa::BoostSubType boost = vexa::BoostSubType::Kers,
                           vexa::PartQuality quality = vexa::PartQuality::Rust, RarityId rarity = RarityId::Common,
                           int trueTier = 1, double probability = 1, int level = 1)
        : CarPartDrop(type, surface, quality, rarity, trueTier, probability, level, 0), BoostSubType(boost) {}
    RGMEntry CreateInstance() const override { return std::make_shared<BoostPartDrop>(*this); }
    std::string Text() const override;
};

}  // namespace vexa
