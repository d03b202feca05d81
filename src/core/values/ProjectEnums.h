/*
 * Gives each configuration document a constant that stands for its position.
 */
#pragma once

namespace vexa {

struct ProjectEnums {
    // The shipped configuration documents, in the order of MainController::configs.
    enum class ConfigID {
        // The numbers run from 0 without gaps. Inserting one in the middle shifts those behind it,
        // so both orders must change together.
        LootBoxConfigGeneralDTO = 0,
        CarPartValueCalculatorConfigDTO = 1,
        LeagueCalculatorConfigDTO = 2,
        LeagueRewardsConfigDTO = 3,
        EconomyDTO = 4,
        CupScoringDTO = 5,
        StoreCatalogDTO = 6,
        CupsConfigDTO = 7,
        RewardTrackDTO = 8,
        ChestCycleDTO = 9,
        BuildGeneralDTO = 10,
        CardStackUpgradeDTO = 11,
        IAPStoreConfigurationsDTO = 12,
        IAPProductCatalogDTO = 13,
        GeneralConfigDTO = 14,
    };
};

}  // namespace vexa
