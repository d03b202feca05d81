#include "spare/gamedata/parts/PartConversions.h"

namespace vexa {

CarPartData CopyCarPartData(const CarPartData& data) {
    CarPartData copy(data, data.SurfaceType);  // unlike a plain copy, this one gets its own CarPartDataNumber
    copy.isNew = false;
    copy.CurrentCarNumber = 0;
    return copy;
}

// Makes the part that the player owns from the part that a crate has dropped.
template <class Part>
static Part Owned(const CarPartDrop& drop) {
    Part part;
    part.CarPartType = drop.CarPartType;
    part.SurfaceType = drop.CarPartSurfaceType;
    part.PartQuality = drop.PartQuality;
    part.Rarity = drop.Rarity;
    part.Perks = drop.Perks;
    part.ItemTier = drop.ItemTier;
    part.Level = drop.Level;
    part.Experience = drop.Experience;
    part.Status = drop.Status;
    part.PartLocation = drop.PartLocation;
    part.isNew = true;
    return part;
}

CarPartData ConvertToCarPartData(const CarPartDrop& drop) { return Owned<CarPartData>(drop); }

std::vector<CarPartData> ConvertToCarPartData(const std::vector<CarPartDrop>& drops) {
    std::vector<CarPartData> parts;
    for (const CarPartDrop& drop : drops) parts.push_back(ConvertToCarPartData(drop));
    return parts;
}

BoostPartData ConvertToBoostPartData(const BoostPartDrop& drop) {
    auto part = Owned<BoostPartData>(drop);
    part.BoostType = drop.BoostSubType;
    return part;
}

// Makes the item that the player owns from the item that a crate has dropped. The drop's id is lost, because an owned
// item has no field for it.
template <class Item>
static Item Owned(const CosmeticsItemDrop& drop) {
    Item item;
    item.CustomizationType = drop.CustomizationType;
    item.Rarity = drop.Rarity;
    item.Status = drop.Status;
    item.isNew = true;
    return item;
}

StickerData ConvertToStickerData(const StickerDrop& drop) { return Owned<StickerData>(drop); }
CarBodyKitData ConvertToBodyKitData(const CarBodyKitDrop& drop) { return Owned<CarBodyKitData>(drop); }
CarShaderData ConvertToShaderData(const CarShaderDrop& drop) { return Owned<CarShaderData>(drop); }

BlueprintData ConvertToBlueprintData(const BlueprintDrop& drop) { return {{.Id = drop.Id}}; }

TrackblockItemData ConvertToTrackblockItemData(const TrackBlockDrop& drop) {
    return {{drop.Id, drop.SpecialItemType, drop.Rarity, drop.Status}};
}

CarPartPerk ConvertToPerkData(const CarPartPerkDrop& drop) {
    CarPartPerk perk;
    perk.PerkType = drop.PerkType;
    perk.PerkEffect = drop.PerkEffect;
    perk.PerkStrength = drop.StrengthPoints;
    perk.TargetCarPartType = drop.PerkTargetCarPart;
    return perk;
}

float StrengthToStatValue(const PerkBase& perk) { return static_cast<float>(perk.PerkStrength / 1000.0); }
// Only whole points of strength count for the rating.
float StrengthToPowerRating(const PerkBase& perk) {
    return static_cast<float>(static_cast<int>(perk.PerkStrength) * 10);
}

}  // namespace vexa
