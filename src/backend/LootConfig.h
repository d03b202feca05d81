/*
 * Pairs plain config values with the means to read or write them by name. Each struct holds public
 * fields and a static Describe, which hands a visitor the name of a field and a pointer to that
 * member; the visitor decides what to do with the two. A struct built on ConfigBaseDTO lets its
 * base describe itself first, while the nested records have no base. Nothing here computes or
 * checks a value: numbers start at 0, and lists and strings start empty. A new field therefore
 * needs both its declaration and a line in Describe, or the visitor passes it by and it keeps that
 * first value.
 */
#pragma once

#include <string>
#include <vector>

#include "backend/ConfigBase.h"

// What chests hold, and what car parts are worth. So far the game reads only the two `Buyout` values. All else is for
// car parts with tiers, which it doesn't have yet: the code for them waits in src/spare. Besides its rarity, such a
// part has a quality, and each quality has three tiers. A "true tier" is a tier's number when the tiers of all
// qualities are counted in one row, from 0: the second quality has the true tiers 3 to 5.
namespace vexa {

// content/config/chest-values.json.
struct LootBoxConfigGeneralDTO : ConfigBaseDTO {
    // The lists of this struct are separate vectors, and nothing ties their lengths together.
    // Where one index picks from several of them, each must have an entry at that index, because
    // operator[] past the end of a vector is undefined.
    std::vector<std::string> LeagueName;
    std::vector<double> CoinMultiplierLeague;
    std::vector<double> GemMultiplierLeague;
    // A float, while the two Max fields below are doubles. A 0.1 stored here widens to about
    // 0.1000000015, so comparing it for equality with a double 0.1 fails.
    float CoinBaseMultiplier = 0;
    float GemBaseMultiplier = 0;
    // Taken as an upper limit, the initial 0 lets nothing through: the smaller of 1.5 and 0 is 0.
    // So an unset value doesn't mean "no limit".
    double CoinMaxMultiplier = 0;
    double GemMaxMultiplier = 0;
    // A list of rows, which may differ in length, so a loop over a row must take its size from
    // that row. True tiers count from 0, as vector indexes do: the third tier of the second
    // quality is 3 + 2 = 5, the sixth place in such a row of tiers.
    std::vector<std::vector<int>> CarPartDropTierWeightsPerTrueTier;
    std::vector<double> CarPartDropAmountPerLeague;
    double CarPartGeneralDropAmountMultiplier = 0;
    std::vector<int> CarPartMaxSubTypeAvailable;
    std::vector<int> BoostCarPartMaxSubTypeAvailable;
    // A chest can be opened early for gems. The player pays BuyoutGemBaseValue gems for each BuyoutTimeStepBaseValue
    // minutes that he would still have to wait.
    double BuyoutGemBaseValue = 0;
    // The divisor of the price, so it has to be above 0 before a price is worked out. With 2 gems
    // for each 10 minutes, a wait of 30 minutes comes to 30 / 10 * 2 = 6 gems.
    double BuyoutTimeStepBaseValue = 0;
    // Read as weights, the numbers 1 and 3 in a row stand for 1/4 and 3/4 of it; they needn't add
    // up to 100. They are ints, so a share needs a conversion before the division: 1 / 4 in whole
    // numbers is 0.
    std::vector<std::vector<int>> CarPartSubTypeDropWeightsPerLeague;
    std::vector<std::vector<int>> BoostSubTypeDropWeightsPerLeague;

    // Static, because it needs no object: the visitor applies the member pointers to whichever
    // object it works on. Being a template, it is built anew for each type of visitor, so the same
    // list of fields can serve reading and writing alike, as Logins.cpp does with ToJson and
    // FromJson.
    static void Describe(auto& type) {
        // The Describe of this struct hides the one of the base, so the base's fields come in only
        // through this call. The qualifier is needed: a bare Describe(type) would call this same
        // method again without end.
        ConfigBaseDTO::Describe(type);
        type.Field("LeagueName", &LootBoxConfigGeneralDTO::LeagueName);
        // The name and the pointer are matched by hand. The compiler wouldn't notice if this name
        // stood with GemMultiplierLeague, since both members have the same type. The name is a
        // string of its own, too: renaming the member leaves the name in the data as it was.
        type.Field("CoinMultiplierLeague", &LootBoxConfigGeneralDTO::CoinMultiplierLeague);
        type.Field("GemMultiplierLeague", &LootBoxConfigGeneralDTO::GemMultiplierLeague);
        type.Field("CoinBaseMultiplier", &LootBoxConfigGeneralDTO::CoinBaseMultiplier);
        type.Field("GemBaseMultiplier", &LootBoxConfigGeneralDTO::GemBaseMultiplier);
        type.Field("CoinMaxMultiplier", &LootBoxConfigGeneralDTO::CoinMaxMultiplier);
        type.Field("GemMaxMultiplier", &LootBoxConfigGeneralDTO::GemMaxMultiplier);
        type.Field("CarPartDropTierWeightsPerTrueTier", &LootBoxConfigGeneralDTO::CarPartDropTierWeightsPerTrueTier);
        type.Field("CarPartDropAmountPerLeague", &LootBoxConfigGeneralDTO::CarPartDropAmountPerLeague);
        type.Field("CarPartGeneralDropAmountMultiplier", &LootBoxConfigGeneralDTO::CarPartGeneralDropAmountMultiplier);
        type.Field("CarPartMaxSubTypeAvailable", &LootBoxConfigGeneralDTO::CarPartMaxSubTypeAvailable);
        type.Field("BoostCarPartMaxSubTypeAvailable", &LootBoxConfigGeneralDTO::BoostCarPartMaxSubTypeAvailable);
        type.Field("BuyoutGemBaseValue", &LootBoxConfigGeneralDTO::BuyoutGemBaseValue);
        type.Field("BuyoutTimeStepBaseValue", &LootBoxConfigGeneralDTO::BuyoutTimeStepBaseValue);
        type.Field("CarPartSubTypeDropWeightsPerLeague", &LootBoxConfigGeneralDTO::CarPartSubTypeDropWeightsPerLeague);
        type.Field("BoostSubTypeDropWeightsPerLeague", &LootBoxConfigGeneralDTO::BoostSubTypeDropWeightsPerLeague);
    }
};

// content/config/part-values.json: what a car part with tiers costs, brings and needs for its next level. A "fuse"
// makes it stronger by using up another part.
struct CarPartValueCalculatorConfigDTO : ConfigBaseDTO {
    int PartTierAmount = 0;
    int CarPartBaselineCoinValue = 0;
    float WeightedAverageRarityMultiplier = 0;
    std::vector<int> TypeWeights;
    std::vector<int> LevelsPerTier;
    // This list and the other RarityEffect lists are kept apart instead of as one record for each
    // rarity. If a rarity is added, look at all of them, and at PartLevelUpRarityMultiplier, so
    // that one index stays valid throughout.
    std::vector<float> FuseTargetRarityEffect;
    std::vector<float> FuseSacrificeRarityEffect;
    std::vector<float> FuseCostRarityEffect;
    std::vector<float> SellValueRarityEffect;
    std::vector<float> FusesToPayWithDailyIncome;
    std::vector<float> SellsToFuse;
    std::vector<float> PredeterminedLevelExpRequirements;
    // A whole number among float factors: a value such as 1.5 can't be kept here without changing
    // the type.
    int ExpPower = 0;
    int PartLevelUpExp = 0;
    std::vector<float> PartLevelUpRarityMultiplier;
    int ConstantExpRequirementLevelThreshold = 0;
    float TrueTierBaseExp = 0;
    float TrueTierStepSize = 0;
    float TrueTierMinimumSteps = 0;
    // As a divisor this needs a value other than 0. Floating-point division by 0 doesn't stop the
    // program on the usual platforms: it yields infinity, or NaN for 0 / 0, which then spreads
    // through later results.
    float MasteryDivider = 0;
    float MasteryMultiplier = 0;
    float NegativeMasteryMultiplier = 0;
    int BaseMasteryExp = 0;
    float TrueTierRatio = 0;
    float StartingRatio = 0;
    float BaseValueMultiplier = 0;
    float IncreasePerLevel = 0;
    float SellRatio = 0;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("PartTierAmount", &CarPartValueCalculatorConfigDTO::PartTierAmount);
        type.Field("CarPartBaselineCoinValue", &CarPartValueCalculatorConfigDTO::CarPartBaselineCoinValue);
        type.Field("WeightedAverageRarityMultiplier",
                   &CarPartValueCalculatorConfigDTO::WeightedAverageRarityMultiplier);
        type.Field("TypeWeights", &CarPartValueCalculatorConfigDTO::TypeWeights);
        type.Field("LevelsPerTier", &CarPartValueCalculatorConfigDTO::LevelsPerTier);
        type.Field("FuseTargetRarityEffect", &CarPartValueCalculatorConfigDTO::FuseTargetRarityEffect);
        type.Field("FuseSacrificeRarityEffect", &CarPartValueCalculatorConfigDTO::FuseSacrificeRarityEffect);
        type.Field("FuseCostRarityEffect", &CarPartValueCalculatorConfigDTO::FuseCostRarityEffect);
        type.Field("SellValueRarityEffect", &CarPartValueCalculatorConfigDTO::SellValueRarityEffect);
        type.Field("FusesToPayWithDailyIncome", &CarPartValueCalculatorConfigDTO::FusesToPayWithDailyIncome);
        type.Field("SellsToFuse", &CarPartValueCalculatorConfigDTO::SellsToFuse);
        type.Field("PredeterminedLevelExpRequirements",
                   &CarPartValueCalculatorConfigDTO::PredeterminedLevelExpRequirements);
        type.Field("ExpPower", &CarPartValueCalculatorConfigDTO::ExpPower);
        type.Field("PartLevelUpExp", &CarPartValueCalculatorConfigDTO::PartLevelUpExp);
        type.Field("PartLevelUpRarityMultiplier", &CarPartValueCalculatorConfigDTO::PartLevelUpRarityMultiplier);
        type.Field("ConstantExpRequirementLevelThreshold",
                   &CarPartValueCalculatorConfigDTO::ConstantExpRequirementLevelThreshold);
        type.Field("TrueTierBaseExp", &CarPartValueCalculatorConfigDTO::TrueTierBaseExp);
        type.Field("TrueTierStepSize", &CarPartValueCalculatorConfigDTO::TrueTierStepSize);
        type.Field("TrueTierMinimumSteps", &CarPartValueCalculatorConfigDTO::TrueTierMinimumSteps);
        type.Field("MasteryDivider", &CarPartValueCalculatorConfigDTO::MasteryDivider);
        type.Field("MasteryMultiplier", &CarPartValueCalculatorConfigDTO::MasteryMultiplier);
        type.Field("NegativeMasteryMultiplier", &CarPartValueCalculatorConfigDTO::NegativeMasteryMultiplier);
        type.Field("BaseMasteryExp", &CarPartValueCalculatorConfigDTO::BaseMasteryExp);
        type.Field("TrueTierRatio", &CarPartValueCalculatorConfigDTO::TrueTierRatio);
        type.Field("StartingRatio", &CarPartValueCalculatorConfigDTO::StartingRatio);
        type.Field("BaseValueMultiplier", &CarPartValueCalculatorConfigDTO::BaseValueMultiplier);
        type.Field("IncreasePerLevel", &CarPartValueCalculatorConfigDTO::IncreasePerLevel);
        type.Field("SellRatio", &CarPartValueCalculatorConfigDTO::SellRatio);
    }
};

// What one kind of chest holds. No content file fills this struct or those below it yet.
struct LootBoxConfigDTO {
    // Empty until it is set, so boxes without an Id can't be told apart by it.
    std::string Id;
    // The buyout step in LootBoxConfigGeneralDTO is counted in minutes. A wait taken from this
    // field must be in minutes, too, before it is divided by that step.
    int BoxUnlockTime = 0;
    int BoxType = 0;
    std::vector<double> CarPartRarityWeights;
    double ChestTypeMultiplierCarParts = 0;
    std::vector<int> CarPartMainTypeDropWeights;
    int BlueprintForcedDrops = 0;
    double BlueprintExtraDropChance = 0;
    // Min and Max are stored just as they are given. A draw between them needs Min to be no
    // greater than Max; while both are unset, the range holds only 0.
    int BlueprintExtraDropMin = 0;
    int BlueprintExtraDropMax = 0;
    int CosmeticForcedDrops = 0;
    double CosmeticExtraDropChance = 0;
    int CosmeticExtraDropMin = 0;
    int CosmeticExtraDropMax = 0;
    int TrackPieceForcedDrops = 0;
    double TrackPieceExtraDropChance = 0;
    int TrackPieceExtraDropMin = 0;
    int TrackPieceExtraDropMax = 0;
    // A double, while the drop limits below are ints. A product such as 3 * 1.5 = 4.5 becomes 4
    // when it is put back into an int, so code that combines them has to choose its rounding.
    double CoinChestMultiplier = 0;
    double GemChestMultiplier = 0;
    int ChestCoinDropMin = 0;
    int ChestCoinDropMax = 0;
    int ChestGemDropMin = 0;
    int ChestGemDropMax = 0;
    double CoinChestDropChance = 0;
    double GemChestDropChance = 0;

    // There is no call to a base here, because this struct has none: whatever ConfigBaseDTO
    // describes isn't part of such a record.
    static void Describe(auto& type) {
        type.Field("Id", &LootBoxConfigDTO::Id);
        type.Field("BoxUnlockTime", &LootBoxConfigDTO::BoxUnlockTime);
        type.Field("BoxType", &LootBoxConfigDTO::BoxType);
        type.Field("CarPartRarityWeights", &LootBoxConfigDTO::CarPartRarityWeights);
        type.Field("ChestTypeMultiplierCarParts", &LootBoxConfigDTO::ChestTypeMultiplierCarParts);
        type.Field("CarPartMainTypeDropWeights", &LootBoxConfigDTO::CarPartMainTypeDropWeights);
        type.Field("BlueprintForcedDrops", &LootBoxConfigDTO::BlueprintForcedDrops);
        type.Field("BlueprintExtraDropChance", &LootBoxConfigDTO::BlueprintExtraDropChance);
        type.Field("BlueprintExtraDropMin", &LootBoxConfigDTO::BlueprintExtraDropMin);
        type.Field("BlueprintExtraDropMax", &LootBoxConfigDTO::BlueprintExtraDropMax);
        type.Field("CosmeticForcedDrops", &LootBoxConfigDTO::CosmeticForcedDrops);
        type.Field("CosmeticExtraDropChance", &LootBoxConfigDTO::CosmeticExtraDropChance);
        type.Field("CosmeticExtraDropMin", &LootBoxConfigDTO::CosmeticExtraDropMin);
        type.Field("CosmeticExtraDropMax", &LootBoxConfigDTO::CosmeticExtraDropMax);
        type.Field("TrackPieceForcedDrops", &LootBoxConfigDTO::TrackPieceForcedDrops);
        type.Field("TrackPieceExtraDropChance", &LootBoxConfigDTO::TrackPieceExtraDropChance);
        type.Field("TrackPieceExtraDropMin", &LootBoxConfigDTO::TrackPieceExtraDropMin);
        type.Field("TrackPieceExtraDropMax", &LootBoxConfigDTO::TrackPieceExtraDropMax);
        type.Field("CoinChestMultiplier", &LootBoxConfigDTO::CoinChestMultiplier);
        type.Field("GemChestMultiplier", &LootBoxConfigDTO::GemChestMultiplier);
        type.Field("ChestCoinDropMin", &LootBoxConfigDTO::ChestCoinDropMin);
        type.Field("ChestCoinDropMax", &LootBoxConfigDTO::ChestCoinDropMax);
        type.Field("ChestGemDropMin", &LootBoxConfigDTO::ChestGemDropMin);
        type.Field("ChestGemDropMax", &LootBoxConfigDTO::ChestGemDropMax);
        type.Field("CoinChestDropChance", &LootBoxConfigDTO::CoinChestDropChance);
        type.Field("GemChestDropChance", &LootBoxConfigDTO::GemChestDropChance);
    }
};

// A car part in a PreDeterminedBoxConfigDTO.
struct PreDeterminedBoxCarPartsConfigDTO {
    // The order of the fields matters for initialisation in braces: {2, 1} sets CarPartType to 2
    // and CarPartSurface to 1. The first five are all ints, so moving one would change the meaning
    // of such a list without an error.
    int CarPartType = 0;
    int CarPartSurface = 0;
    int CarPartLeague = 0;
    int CarPartRarity = 0;
    int CarPartTier = 0;
    // Starts at 0, which is no sure drop: an entry has to state its chance even when the part is
    // meant to come every time.
    double CarPartDropChance = 0;
    int CarPartLevel = 0;
    int CarPartExperience = 0;

    static void Describe(auto& type) {
        type.Field("CarPartType", &PreDeterminedBoxCarPartsConfigDTO::CarPartType);
        type.Field("CarPartSurface", &PreDeterminedBoxCarPartsConfigDTO::CarPartSurface);
        type.Field("CarPartLeague", &PreDeterminedBoxCarPartsConfigDTO::CarPartLeague);
        type.Field("CarPartRarity", &PreDeterminedBoxCarPartsConfigDTO::CarPartRarity);
        type.Field("CarPartTier", &PreDeterminedBoxCarPartsConfigDTO::CarPartTier);
        type.Field("CarPartDropChance", &PreDeterminedBoxCarPartsConfigDTO::CarPartDropChance);
        type.Field("CarPartLevel", &PreDeterminedBoxCarPartsConfigDTO::CarPartLevel);
        type.Field("CarPartExperience", &PreDeterminedBoxCarPartsConfigDTO::CarPartExperience);
    }
};

// A chest for the tutorial, which holds the same for everybody.
struct PreDeterminedBoxConfigDTO {
    int TutorialBoxCoins = 0;
    int TutorialBoxGems = 0;
    int TutorialBoxBlueprints = 0;
    // Each element is a record with a Describe of its own, so a visitor has to go one level deeper
    // here than for the three amounts above. An empty list is valid and means no parts.
    std::vector<PreDeterminedBoxCarPartsConfigDTO> TutorialBoxCarParts;

    static void Describe(auto& type) {
        type.Field("TutorialBoxCoins", &PreDeterminedBoxConfigDTO::TutorialBoxCoins);
        type.Field("TutorialBoxGems", &PreDeterminedBoxConfigDTO::TutorialBoxGems);
        type.Field("TutorialBoxBlueprints", &PreDeterminedBoxConfigDTO::TutorialBoxBlueprints);
        type.Field("TutorialBoxCarParts", &PreDeterminedBoxConfigDTO::TutorialBoxCarParts);
    }
};

// The perks, which are special effects, of car parts of one rarity.
struct RarityPerkConfigDTO {
    // Kept in the record itself, apart from its position in RarityPerks, so the two agree only if
    // the data makes them agree. An Id that was never set looks the same as a real 0.
    int Id = 0;
    double PerkAmount = 0;
    double DrawbackAmount = 0;
    double SpecialDropChance = 0;
    std::vector<int> IndependentLevelPointValues;
    std::vector<int> PrimaryLevelPointValues;
    std::vector<int> SecondaryLevelPointValues;
    // Doubles, unlike the three lists above: moving these values into an int list would cut 0.5
    // down to 0.
    std::vector<double> DrawbackLevelPointValues;

    static void Describe(auto& type) {
        type.Field("Id", &RarityPerkConfigDTO::Id);
        type.Field("PerkAmount", &RarityPerkConfigDTO::PerkAmount);
        type.Field("DrawbackAmount", &RarityPerkConfigDTO::DrawbackAmount);
        type.Field("SpecialDropChance", &RarityPerkConfigDTO::SpecialDropChance);
        type.Field("IndependentLevelPointValues", &RarityPerkConfigDTO::IndependentLevelPointValues);
        type.Field("PrimaryLevelPointValues", &RarityPerkConfigDTO::PrimaryLevelPointValues);
        type.Field("SecondaryLevelPointValues", &RarityPerkConfigDTO::SecondaryLevelPointValues);
        type.Field("DrawbackLevelPointValues", &RarityPerkConfigDTO::DrawbackLevelPointValues);
    }
};

// Wraps the records of all rarities in one config. Only this outer struct has the base, so the
// fields of ConfigBaseDTO stand once for the whole list and not in each record.
struct PerkConfigDTO : ConfigBaseDTO {
    std::vector<RarityPerkConfigDTO> RarityPerks;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        // Hands over the whole list as one field; the fields of its elements come from
        // RarityPerkConfigDTO::Describe. A field added to the records belongs there, and this line
        // stays as it is.
        type.Field("RarityPerks", &PerkConfigDTO::RarityPerks);
    }
};

}  // namespace vexa
