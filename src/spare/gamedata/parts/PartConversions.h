#pragma once

#include "spare/gamedata/parts/ItemDrops.h"
#include "spare/gamedata/parts/PartPerks.h"

namespace vexa {

// Another part like it, which shares its perks and isn't new.
CarPartData CopyCarPartData(const CarPartData& data);

// What was dropped, as its new owner has it.
CarPartData ConvertToCarPartData(const CarPartDrop& drop);
std::vector<CarPartData> ConvertToCarPartData(const std::vector<CarPartDrop>& drops);
BoostPartData ConvertToBoostPartData(const BoostPartDrop& drop);
StickerData ConvertToStickerData(const StickerDrop& drop);
CarBodyKitData ConvertToBodyKitData(const CarBodyKitDrop& drop);
CarShaderData ConvertToShaderData(const CarShaderDrop& drop);
BlueprintData ConvertToBlueprintData(const BlueprintDrop& drop);
TrackblockItemData ConvertToTrackblockItemData(const TrackBlockDrop& drop);
CarPartPerk ConvertToPerkData(const CarPartPerkDrop& drop);

float StrengthToStatValue(const CarPartPerk& perk);
float StrengthToStatValue(const StatTypePerk& perk);
float StrengthToPowerRating(const PerkBase& perk);

}  // namespace vexa
