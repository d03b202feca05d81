#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What somebody races: a car with its parts, for one league.
struct CarPartBuild {
    std::string LeagueId;
    std::shared_ptr<InventoryCarData> Car;  // from the player's garage, or made for an opponent
    std::vector<std::shared_ptr<InventoryPartData>> Parts;
    int PowerLevel = 1000;  // kept for stored records; the power that players see is GetBuildSpecValue

    // The attributes of the car and its parts together, each at its own level, times `attributeFactor`.
    AttributeData GetBuildAttributes(double attributeFactor = 1.0) const;
    int GetBuildSpecValue() const;
    // The first fitted part of that type; null when there is none.
    const CarPartAssetData* GetPartData(CarPartType type) const;

    // Puts the part into its slot, in place of the part that was there.
    void Fit(const std::shared_ptr<InventoryPartData>& part);
    // Fits the part only if it is made for the car's league, and better than the part in its slot.
    void FitIfBetter(const std::shared_ptr<InventoryPartData>& part);
    // Takes out parts that no longer exist or are made for another league.
    void DropStrangeParts();

    static void Describe(auto& type) {
        type.Field("LeagueId", &CarPartBuild::LeagueId);
        type.Field("Car", &CarPartBuild::Car);
        type.Field("Parts", &CarPartBuild::Parts);
        type.Field("PowerLevel", &CarPartBuild::PowerLevel);
    }
};

}  // namespace vexa
