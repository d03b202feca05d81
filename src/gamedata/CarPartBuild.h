#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What somebody races: a car with its parts, for one league.
struct CarPartBuild {
    std::string LeagueId;
    std::shared_ptr<InventoryCarData> Car;  // the player's own stack, or one made for an opponent
    std::vector<std::shared_ptr<InventoryPartData>> Parts;
    int PowerLevel = 1000;

    AttributeData GetBuildAttributes(double attributeFactor = 1.0) const;
    int GetBuildSpecValue() const;
    // The first fitted part of that type; null when there is none.
    const CarPartAssetData* GetPartData(CarPartType type) const;

    static void Describe(auto& type) {
        type.Field("LeagueId", &CarPartBuild::LeagueId);
        type.Field("Car", &CarPartBuild::Car);
        type.Field("Parts", &CarPartBuild::Parts);
        type.Field("PowerLevel", &CarPartBuild::PowerLevel);
    }
};

}  // namespace vexa
