#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/ConfigDTO.h"

namespace vexa {

struct CupHolder {
    std::map<std::string, std::vector<CupConfigDTO>> Cups;  // by league
};

// The balance and content tables of the game. Filled at each start-up and only read after that.
class GameConfig {
public:
    // A document that is missing keeps its earlier value.
    static void Initialize(const ConfigDTO& config);
    // Reads the documents from content/, in the order of ProjectEnums::ConfigID. One that is missing or no JSON
    // throws std::runtime_error; wrong values are named in `problems` and keep their defaults.
    static ConfigDTO Load(const std::vector<std::string>& files, Problems& problems);
    static std::vector<std::string> Documents();
    // The strength with which a league's opponents start.
    static float InitialDifficulty(std::string_view league);

    // Values that a service sets over the shipped ones, by name.
    static inline std::map<std::string, float, std::less<>> RemoteSettings;
    static std::optional<float> RemoteSetting(std::string_view name);

    static LootBoxConfigGeneralDTO LootBoxGeneralConfig;
    static EconomyDTO Economy;
    static StoreCatalogDTO Shop;
    static CupScoringDTO CupScoreConfig;
    static std::vector<RewardTrackDTO> RewardTrackConfig;
    static LeagueRewardsConfigDTO RewardsGeneralConfig;
    static CupHolder Cups;
    static ChestCycleDTO ChestCycle;
    static BuildGeneralDTO BuildGeneral;
    static CardStackUpgradeDTO CardStackUpgrade;
    static IAPStoreConfigurationsDTO IAPStoreConfigurations;
    static IAPProductCatalogDTO IAPProductsCatalog;
    static GeneralConfigDTO GeneralConfig;
    static vexa::EventTierCalculatorConfig EventTierCalculatorConfig;
    static LeagueCalculatorConfigDTO LeagueCalculatorConfig;
    static CarPartValueCalculatorConfigDTO CarPartValueCalculatorConfig;
};

}  // namespace vexa
