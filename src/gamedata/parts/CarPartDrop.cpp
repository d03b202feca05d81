#include "gamedata/parts/CarPartDrop.h"

#include <algorithm>

namespace vexa {

CarPartDrop::CarPartDrop(vexa::CarPartType type, vexa::CarPartSurfaceType surface, vexa::PartQuality quality,
                         RarityId rarity, int trueTier, double probability, int level, int experience)
    : Drop(DropType::CarPart, probability),
      CarPartType(type),
      // trueTier counts the tiers of all qualities, and ItemTier only those of the part's own quality. Both begin at 0.
      ItemTier(std::max(trueTier - TiersPerQuality * static_cast<int>(quality), 0)),
      CarPartSurfaceType(surface),
      Level(level) {
    PartQuality = quality;
    Rarity = rarity;
    DropTrueTier = trueTier;
    Experience = experience;
}

std::string CarPartDrop::Text() const {
    return ValueName(ItemType) + ", " + std::to_string(DropTrueTier) + ", " + ValueName(PartQuality) + ", " +
           ValueName(Rarity) + ", " + ValueName(CarPartType) + ", " + ValueName(CarPartSurfaceType);
}

std::string BoostPartDrop::Text() const { return CarPartDrop::Text() + ", " + ValueName(BoostSubType); }

}  // namespace vexa
