#include "spare/player/parts/Factory.h"

#include "spare/core/ArrayAndListExtensions.h"
#include "spare/gamedata/parts/PartItems.h"
#include "spare/player/ItemCompressor.h"
#include "spare/player/parts/LootGenerator.h"

namespace vexa {

CarPartData Factory::CreateCarPart(CarPartType type, PartQuality quality, int level, int tier, RarityId rarity,
                                   PartLocation location, Status status) {
    CarPartData part;
    part.CarPartType = type;
    part.PartQuality = quality;
    part.Level = level;
    part.ItemTier = tier;
    part.Rarity = rarity;
    part.PartLocation = location;
    part.Status = status;
    return part;
}

// The enum's value with that number. Returns nothing when there is no number, or when no value has it.
template <class Kind>
static std::optional<Kind> As(std::optional<int> number) {
    if (!number || *number < 0 || *number >= Enum<Kind>::Count()) return std::nullopt;
    return static_cast<Kind>(*number);
}

std::vector<std::shared_ptr<CarPartData>> Factory::CreateCarParts(const StoreProductDTO& product, int trueTier,
                                                                  int level) {
    const auto [type, rarity, surface] = ItemCompressor::ParseDailyStoreProductCarPart(product.ProductId);
    // `trueTier` counts the tiers of all qualities, one quality after the other. A part's ItemTier counts only those of
    // its own quality.
    const PartQuality quality = LootGenerator::CalculateQualityFromTrueTier(trueTier);
    const int lowestTier = static_cast<int>(quality) * TiersPerQuality;
    std::vector<std::shared_ptr<CarPartData>> parts;
    for (int i = 0; i < product.StackSize; ++i) {
        const auto partType = As<CarPartType>(type).value_or(GetRandomEnum<CarPartType>());
        const bool isBoost = partType == CarPartType::Boost;
        const auto part = isBoost ? std::make_shared<BoostPartData>() : std::make_shared<CarPartData>();
        part->CarPartType = partType;
        part->PartQuality = quality;
        part->Rarity = As<RarityId>(rarity).value_or(LootGenerator::DropRarity());
        part->Level = level;
        part->ItemTier = trueTier - lowestTier;
        part->isNew = true;
        part->SurfaceType = As<CarPartSurfaceType>(surface).value_or(CarPartSurfaceType::Tarmac);
        part->Perks = LootGenerator::GeneratePerks(part->Rarity);
        parts.push_back(part);
    }
    return parts;
}

}  // namespace vexa
