#pragma once

#include "spare/gamedata/parts/ItemDrops.h"
#include "spare/gamedata/parts/PartPerks.h"

namespace vexa {

// A copy that belongs to no car and isn't marked as new. The copy and the original share their perks.
CarPartData CopyCarPartData(const CarPartData& data);

// Turn what a crate has dropped into items that the player owns.
CarPartData ConvertToCarPartData(const CarPartDrop& drop);
std::vector<CarPartData> ConvertToCarPartData(const std::vector<CarPartDrop>& drops);
BoostPartData ConvertToBoostPartData(const BoostPartDrop& drop);
StickerData ConvertToStickerData(const StickerDrop& drop);
CarBodyKitData ConvertToBodyKitData(const CarBodyKitDrop& drop);
CarShaderData ConvertToShaderData(const CarShaderDrop& drop);
BlueprintData ConvertToBlueprintData(const BlueprintDrop& drop);
TrackblockItemData ConvertToTrackblockItemData(const TrackBlockDrop& drop);
CarPartPerk ConvertToPerkData(const CarPartPerkDrop& drop);

// What a perk adds to one of the car's values (StrengthToStatValue) and to the car's rating (StrengthToPowerRating).
float StrengthToStatValue(const PerkBase& perk);
float StrengthToPowerRating(const PerkBase& perk);

}  // namespace vexa
