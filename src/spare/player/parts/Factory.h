#pragma once

#include "backend/StoreConfig.h"
#include "gamedata/parts/CarPartData.h"

namespace vexa {

// Makes the parts that the older parts shop sells. In that shop each quality has three tiers. A "true tier" is a number
// for quality and tier together: 0 to 2 are the tiers of the lowest quality, 3 to 5 those of the next one, and so on.
struct Factory {
    static CarPartData CreateCarPart(CarPartType type, PartQuality quality, int level, int tier, RarityId rarity,
                                     PartLocation location, Status status);
    // Makes as many parts as the product's stack holds. If the product's id names no type or no rarity, each part gets
    // a random one.
    static std::vector<std::shared_ptr<CarPartData>> CreateCarParts(const StoreProductDTO& product, int trueTier,
                                                                    int level);
};

}  // namespace vexa
