#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// Turns cards and their levels into numbers.
class CardDataCalculator {
public:
    // An attribute at `targetLevel`. It is worked out in single precision, with halves rounded to even: opponents'
    // devices must come to the same number.
    int CalculateAttributeValue(int baseValue, int targetLevel) const;
    AttributeData CalculateAttributes(const CardAssetData& card, int level) const;
    // Power rating of a card. A car's rating follows from its attributes. All other cards have the lowest rating.
    int CalculateCardSpec(const InventoryCardData* card) const;
    // Returns `spec`, or the highest power rating when `spec` is above it.
    int ClampSpec(int spec) const;
    // Power rating of a car with its parts, by the sum of their attributes.
    int CalculateBuildSpec(const AttributeData& build) const;
    AttributeData ClampAttributesToMax(AttributeData values, int max) const;
    // Cards that the step from this level to the next takes.
    int GetRequiredAmountForNextLevel(int currentLevel) const;
    // Coins that a part's step from this level to the next costs.
    int GetUpgradePrice(RarityId rarity, int currentLevel) const;
};

}  // namespace vexa
