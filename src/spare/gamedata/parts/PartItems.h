#pragma once

#include "gamedata/parts/CarPartDrop.h"

// What a player could own besides ordinary car parts: boost parts, looks for his car, blueprints and blocks for tracks.
// Players can't get any of them yet.
namespace vexa {

enum class CosmeticsDropType { CarBodyKit, Sticker, CarShader };
inline constexpr std::string_view CosmeticsDropTypeNames[] = {"CarBodyKit", "Sticker", "CarShader"};
constexpr std::span<const std::string_view> NamesOf(CosmeticsDropType) { return CosmeticsDropTypeNames; }

enum class SpecialDropType { Blueprint, TrackBlock };

struct BoostPartData : CarPartData {
    BoostSubType BoostType = BoostSubType::Kers;

    BoostPartData() = default;
    // A part like `part`, for another ground.
    BoostPartData(const BoostPartData& part, CarPartSurfaceType surface)
        : CarPartData(part, surface), BoostType(part.BoostType) {}
};

struct CustomizationItemData {
    vexa::PartQuality PartQuality = vexa::PartQuality::Rust;
    RarityId Rarity = RarityId::Common;
    CosmeticsDropType CustomizationType = CosmeticsDropType::CarBodyKit;
    vexa::Status Status = vexa::Status::None;
    vexa::PartLocation PartLocation = vexa::PartLocation::Inventory;
    int buildSlot = 0;
    bool isNew = false;
};

struct StickerData : CustomizationItemData {
    int slotInBody = 0;
};
struct CarBodyKitData : CustomizationItemData {};
struct CarShaderData : CustomizationItemData {};

struct SpecialItemData {
    std::string Id;
    SpecialDropType SpecialItemType = SpecialDropType::Blueprint;
    RarityId Rarity = RarityId::Common;
    vexa::Status Status = vexa::Status::None;
};

struct BlueprintData : SpecialItemData {};
struct TrackblockItemData : SpecialItemData {};

// What a player has done with his parts, in numbers. Nothing counts this yet.
struct GarageSummary {
    int PartsSold = 0, PartsSacrificed = 0, PartsEquipped = 0, PartsRemoved = 0;
    // How often two parts couldn't be fused, because their types differ or because the player had too few coins.
    int FuseFailureTypeMismatch = 0, FuseFailureCoins = 0;
    int TotalPartAmount = 0, TotalInstalledParts = 0;
};

}  // namespace vexa
