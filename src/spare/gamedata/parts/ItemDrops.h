#pragma once

#include "spare/gamedata/parts/PartItems.h"

// What a crate may hold besides car parts. These drops are the entries of loot tables, such as those in ItemTables.h.
// When a table draws an entry, CreateInstance makes a copy of the entry, and the player gets this copy.
namespace vexa {

inline constexpr bool NotUnique = false;  // may come several times in a draw

class CosmeticsItemDrop : public Drop {
public:
    std::string Id;
    CosmeticsDropType CustomizationType;

    CosmeticsItemDrop(CosmeticsDropType type, std::string id, double probability, bool unique, bool alwaysDrops)
        : Drop(DropType::Cosmetics, probability, unique, alwaysDrops), Id(std::move(id)), CustomizationType(type) {}
    std::string Text() const override {
        return "Customization Item Type: " + ValueName(CustomizationType) + " | Item name: " + Id;
    }
};

// Each kind is a type of its own, so that ConvertToStickerData takes only stickers.
template <CosmeticsDropType Type>
class CosmeticsDropOf : public CosmeticsItemDrop {
public:
    CosmeticsDropOf(std::string id, double probability, bool unique, bool alwaysDrops)
        : CosmeticsItemDrop(Type, std::move(id), probability, unique, alwaysDrops) {}
    RGMEntry CreateInstance() const override { return std::make_shared<CosmeticsDropOf>(*this); }
};
using StickerDrop = CosmeticsDropOf<CosmeticsDropType::Sticker>;
using CarBodyKitDrop = CosmeticsDropOf<CosmeticsDropType::CarBodyKit>;
using CarShaderDrop = CosmeticsDropOf<CosmeticsDropType::CarShader>;

class SpecialItemDrop : public Drop {
public:
    std::string Id;
    SpecialDropType SpecialItemType;

    SpecialItemDrop(SpecialDropType type, std::string id, double probability, bool alwaysDrops)
        : Drop(DropType::Special, probability, NotUnique, alwaysDrops), Id(std::move(id)), SpecialItemType(type) {}
};

class TrackBlockDrop : public SpecialItemDrop {
public:
    TrackBlockDrop(std::string id, double probability, bool alwaysDrops)
        : SpecialItemDrop(SpecialDropType::TrackBlock, std::move(id), probability, alwaysDrops) {}
    RGMEntry CreateInstance() const override { return std::make_shared<TrackBlockDrop>(*this); }
};

// Pieces of the plan by which a car can be built.
class BlueprintDrop : public RGMCreatableObject {
public:
    std::string Id;
    int Amount;

    BlueprintDrop(std::string id, int amount, double probability, bool alwaysDrops)
        : RGMCreatableObject(probability, NotUnique, alwaysDrops), Id(std::move(id)), Amount(amount) {}
    RGMEntry CreateInstance() const override { return std::make_shared<BlueprintDrop>(*this); }
};

class PerkDrop : public RGMCreatableObject {
public:
    RarityPerkType PerkType;
    vexa::PerkEffect PerkEffect;
    double StrengthPoints;
    bool IsPositiveEffect = false;  // nothing reads it yet

    PerkDrop(RarityPerkType type, vexa::PerkEffect effect, double strengthPoints, double probability, bool unique,
             bool alwaysDrops)
        : RGMCreatableObject(probability, unique, alwaysDrops),
          PerkType(type),
          PerkEffect(effect),
          StrengthPoints(strengthPoints) {}
    RGMEntry CreateInstance() const override { return std::make_shared<PerkDrop>(*this); }
};

class CarPartPerkDrop : public PerkDrop {
public:
    CarPartType PerkTargetCarPart = CarPartType::Car;

    using PerkDrop::PerkDrop;
    RGMEntry CreateInstance() const override { return std::make_shared<CarPartPerkDrop>(*this); }
};

class BoostPerkDrop : public CarPartPerkDrop {
public:
    BoostSubType PerkTargetBoostType = BoostSubType::Kers;

    BoostPerkDrop(RarityPerkType type, vexa::PerkEffect effect, double strengthPoints, double probability, bool unique,
                  bool alwaysDrops)
        : CarPartPerkDrop(type, effect, strengthPoints, probability, unique, alwaysDrops) {
        PerkTargetCarPart = CarPartType::Boost;
    }
    RGMEntry CreateInstance() const override { return std::make_shared<BoostPerkDrop>(*this); }
};

}  // namespace vexa
