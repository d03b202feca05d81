#pragma once

#include <vector>

#include "core/UseEngine.h"

// What the cards of cars and parts are worth.
namespace vexa {

// content/config/builds.json.
struct BuildGeneralDTO {
    // A car has four attributes: speed, acceleration, handling and boost. Each of them lies between these two numbers.
    int BuildAttributeMinimum = 0;
    int BuildAttributeMaximum = 0;
    // Each attribute scales the car's physics by a factor. Each pair below has the factor at the attribute's minimum
    // and the factor at its maximum.
    float BuildSpeedMinimum = 0;
    float BuildSpeedMaximum = 0;
    float BuildAccelerationMinimum = 0;
    float BuildAccelerationMaximum = 0;
    float BuildHandlingMinimum = 0;
    float BuildHandlingMaximum = 0;
    float BuildBoostMinimum = 0;
    float BuildBoostMaximum = 0;
    // On screens, the bar of an attribute is divided into tiers. The first list has the highest attribute value of each
    // tier. The second list has the share of the bar that each tier takes up, 0..1.
    std::vector<int> CardAttributeTierMaximumValues;
    std::vector<float> CardAttributeTierPercentages;
    // "SPEC" is the power that players see. A car without parts has the power SPECBaseValue + SPECDistributedValue *
    // (the sum of its four attributes / CardAttributeAbsoluteMaximum). CardAttributeAbsoluteMaximum is the highest such
    // sum.
    int CardAttributeAbsoluteMaximum = 0;
    int SPECBaseValue = 0;
    int SPECDistributedValue = 0;
    // All fields below are unused.
    int CardSPECBase = 0;
    int BuildAttributeBase = 0;
    float BuildAttributeGeneralMultiplier = 0;
    float CarAttributeMultiplierForBuildAttributeCalculation = 0;
    std::vector<float> BuildSPECWeights;
    std::vector<float> BuildMatchingWeights;
    std::vector<float> BuildNonMatchingWeights;
    float CardAttributeIncreasePerLevel = 0;
    std::vector<int> BuildAttributeTierMaximumValues;
    std::vector<float> BuildAttributeTierPercentages;

    static void Describe(auto& type) {
        type.Field("CardSPECBase", &BuildGeneralDTO::CardSPECBase);
        type.Field("BuildAttributeBase", &BuildGeneralDTO::BuildAttributeBase);
        type.Field("BuildAttributeGeneralMultiplier", &BuildGeneralDTO::BuildAttributeGeneralMultiplier);
        type.Field("CarAttributeMultiplierForBuildAttributeCalculation",
                   &BuildGeneralDTO::CarAttributeMultiplierForBuildAttributeCalculation);
        type.Field("BuildSPECWeights", &BuildGeneralDTO::BuildSPECWeights);
        type.Field("BuildMatchingWeights", &BuildGeneralDTO::BuildMatchingWeights);
        type.Field("BuildNonMatchingWeights", &BuildGeneralDTO::BuildNonMatchingWeights);
        type.Field("BuildAttributeMinimum", &BuildGeneralDTO::BuildAttributeMinimum);
        type.Field("BuildAttributeMaximum", &BuildGeneralDTO::BuildAttributeMaximum);
        type.Field("BuildSpeedMinimum", &BuildGeneralDTO::BuildSpeedMinimum);
        type.Field("BuildSpeedMaximum", &BuildGeneralDTO::BuildSpeedMaximum);
        type.Field("BuildAccelerationMinimum", &BuildGeneralDTO::BuildAccelerationMinimum);
        type.Field("BuildAccelerationMaximum", &BuildGeneralDTO::BuildAccelerationMaximum);
        type.Field("BuildHandlingMinimum", &BuildGeneralDTO::BuildHandlingMinimum);
        type.Field("BuildHandlingMaximum", &BuildGeneralDTO::BuildHandlingMaximum);
        type.Field("BuildBoostMinimum", &BuildGeneralDTO::BuildBoostMinimum);
        type.Field("BuildBoostMaximum", &BuildGeneralDTO::BuildBoostMaximum);
        type.Field("CardAttributeTierMaximumValues", &BuildGeneralDTO::CardAttributeTierMaximumValues);
        type.Field("CardAttributeTierPercentages", &BuildGeneralDTO::CardAttributeTierPercentages);
        type.Field("CardAttributeAbsoluteMaximum", &BuildGeneralDTO::CardAttributeAbsoluteMaximum);
        type.Field("CardAttributeIncreasePerLevel", &BuildGeneralDTO::CardAttributeIncreasePerLevel);
        type.Field("BuildAttributeTierMaximumValues", &BuildGeneralDTO::BuildAttributeTierMaximumValues);
        type.Field("BuildAttributeTierPercentages", &BuildGeneralDTO::BuildAttributeTierPercentages);
        type.Field("SPECBaseValue", &BuildGeneralDTO::SPECBaseValue);
        type.Field("SPECDistributedValue", &BuildGeneralDTO::SPECDistributedValue);
    }
};

struct LevelsPerCardRarityDTO {
    std::vector<int> MaxLevel;  // of cars and parts: Common first, Legendary last

    static void Describe(auto& type) { type.Field("MaxLevel", &LevelsPerCardRarityDTO::MaxLevel); }
};

// For each rarity, one value for each card level.
struct CardStackRequirementDTO {
    std::vector<int> Common;
    std::vector<int> Rare;
    std::vector<int> Epic;
    std::vector<int> Legendary;

    static void Describe(auto& type) {
        type.Field("Common", &CardStackRequirementDTO::Common);
        type.Field("Rare", &CardStackRequirementDTO::Rare);
        type.Field("Epic", &CardStackRequirementDTO::Epic);
        type.Field("Legendary", &CardStackRequirementDTO::Legendary);
    }
};

// content/config/card-upgrades.json.
struct CardStackUpgradeDTO {
    LevelsPerCardRarityDTO LevelsPerCardRarity;
    CardStackRequirementDTO CardsRequiredToUpgrade;  // unused: `cardsToLevelUpCar` in rules.json has these numbers
    // In the lists of the next two fields, entry L belongs to the upgrade from level L to level L + 1. Entry 0 is never
    // needed, as a new card has level 1.
    CardStackRequirementDTO CoinsRequiredToUpgrade;   // for parts; cars have `costToLevelUpCar` in rules.json
    CardStackRequirementDTO XPGainedFromCardUpgrade;  // the player's experience, for cars and parts
    // The experience at which each of the player's own levels begins. The first entry belongs to level 1.
    std::vector<int> CumulativeXPtoPlayerLevel;
    std::vector<int> GeneralCardRarityCoinValue;  // unused

    static void Describe(auto& type) {
        type.Field("LevelsPerCardRarity", &CardStackUpgradeDTO::LevelsPerCardRarity);
        type.Field("CardsRequiredToUpgrade", &CardStackUpgradeDTO::CardsRequiredToUpgrade);
        type.Field("CoinsRequiredToUpgrade", &CardStackUpgradeDTO::CoinsRequiredToUpgrade);
        type.Field("XPGainedFromCardUpgrade", &CardStackUpgradeDTO::XPGainedFromCardUpgrade);
        type.Field("CumulativeXPtoPlayerLevel", &CardStackUpgradeDTO::CumulativeXPtoPlayerLevel);
        type.Field("GeneralCardRarityCoinValue", &CardStackUpgradeDTO::GeneralCardRarityCoinValue);
    }
};

}  // namespace vexa
