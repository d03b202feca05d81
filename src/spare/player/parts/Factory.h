#pragma once

#include "backend/StoreConfig.h"
#include "gamedata/parts/CarPartData.h"

namespace vexa {

// Makes the parts that the older parts shop sells. There a part's quality has three tiers; a "true tier" counts them on
// through all qualities, from 0.
struct Factory {
    static CarPartData CreateCarPart(CarPartType type, PartQuality quality, int level, int tier, RarityId rarity,
                                     PartLocation location, Status status);
    // As many as the product's stack holds. A type or rarity that its id leaves open is drawn for each part.
    static std::vector<std::shared_ptr<CarPartData>> CreateCarParts(const StoreProductDTO& product, int trueTier,
                                                                    int level);
};

}  // namespace vexa
