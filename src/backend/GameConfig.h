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
    // A document that is missing keeps its earlier value. Then tells those who listen to OnLoaded.
    static void Initialize(const ConfigDTO& config);
    // Reads the documents from content/, in the order of ProjectEnums::ConfigID. One that is missing or no JSON
    // throws std::runtime_error; wrong values are named in `problems` and keep their defaults.
    static ConfigDTO Load(const std::vector<std::string>& files, Problems& problems);
    static std::vector<std::string> Documents();
    // The strength with which a league's opponents start.
    static float InitialDifficulty(std::string_view league);
    // For managers of upper rooms that keep something of their own from the documents.
    static void OnLoaded(std::function<void()> listener);

    // Values that a service may set over the shipped ones, by name; none by default.
    static std::function<std::optional<float>(std::string_view)> RemoteSetting;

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
