#pragma once

#include <optional>
#include <vector>

#include "backend/CardConfig.h"
#include "backend/EconomyConfig.h"
#include "backend/GeneralConfig.h"
#include "backend/LeagueConfig.h"
#include "backend/LootConfig.h"
#include "backend/ProgressionConfig.h"
#include "backend/StoreConfig.h"

namespace vexa {

// The fifteen documents of balance and content as one object. One that is missing keeps its earlier value.
struct ConfigDTO {
    std::optional<LootBoxConfigGeneralDTO> LootBoxConfigGeneral;
    std::optional<CarPartValueCalculatorConfigDTO> CarPartValueCalculatorConfig;
    std::optional<LeagueCalculatorConfigDTO> LeagueCalculatorConfig;
    std::optional<LeagueRewardsConfigDTO> LeagueRewards;
    std::optional<EconomyDTO> Economy;
    std::optional<CupScoringDTO> CupScoring;
    std::optional<StoreCatalogDTO> StoreCatalog;
    std::optional<CupsConfigDTO> CupsData;
    std::optional<std::vector<RewardTrackDTO>> RewardTracks;
    std::optional<ChestCycleDTO> ChestCycle;
    std::optional<BuildGeneralDTO> BuildGeneral;
    std::optional<CardStackUpgradeDTO> CardStackUpgrade;
    std::optional<IAPStoreConfigurationsDTO> IAPStoresConfig;
    std::optional<IAPProductCatalogDTO> IAPProductsCatalogConfig;
    std::optional<GeneralConfigDTO> GeneralConfig;

    static void Describe(auto& type) {
        type.Field("LootBoxConfigGeneral", "GENERAL_LOOT", &ConfigDTO::LootBoxConfigGeneral);
        type.Field("CarPartValueCalculatorConfig", "CARPART_VALUE_CALCULATOR_CONFIG",
                   &ConfigDTO::CarPartValueCalculatorConfig);
        type.Field("LeagueCalculatorConfig", "LEAGUE_CALCULATOR_CONFIG", &ConfigDTO::LeagueCalculatorConfig);
        type.Field("LeagueRewards", "LEAGUE_REWARDS", &ConfigDTO::LeagueRewards);
        type.Field("Economy", "ECONOMY", &ConfigDTO::Economy);
        type.Field("CupScoring", "CUP_SCORING", &ConfigDTO::CupScoring);
        type.Field("StoreCatalog", "STORE_CATALOG_CONFIG", &ConfigDTO::StoreCatalog);
        type.Field("CupsData", "CUPS_NEW", &ConfigDTO::CupsData);
        type.Field("RewardTracks", "REWARD_TRACKS", &ConfigDTO::RewardTracks);
        type.Field("ChestCycle", "CHEST_CYCLE", &ConfigDTO::ChestCycle);
        type.Field("BuildGeneral", "BUILD_GENERAL", &ConfigDTO::BuildGeneral);
        type.Field("CardStackUpgrade", "CARD_STACK_UPGRADE", &ConfigDTO::CardStackUpgrade);
        type.Field("IAPStoresConfig", "IAP_STORES_CONFIG", &ConfigDTO::IAPStoresConfig);
        type.Field("IAPProductsCatalogConfig", "IAP_PRODUCTS_CATALOG_CONFIG", &ConfigDTO::IAPProductsCatalogConfig);
        type.Field("GeneralConfig", "GENERAL", &ConfigDTO::GeneralConfig);
    }
};

}  // namespace vexa
