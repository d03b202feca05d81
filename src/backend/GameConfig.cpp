#include "backend/GameConfig.h"

#include <algorithm>
#include <stdexcept>

#include "backend/ContentVersionConstants.h"
#include "core/values/ProjectEnums.h"
#include "engine/base/Files.h"

namespace vexa {

LootBoxConfigGeneralDTO GameConfig::LootBoxGeneralConfig;
EconomyDTO GameConfig::Economy;
StoreCatalogDTO GameConfig::Shop;
CupScoringDTO GameConfig::CupScoreConfig;
std::vector<RewardTrackDTO> GameConfig::RewardTrackConfig;
LeagueRewardsConfigDTO GameConfig::RewardsGeneralConfig;
CupHolder GameConfig::Cups;
ChestCycleDTO GameConfig::ChestCycle;
BuildGeneralDTO GameConfig::BuildGeneral;
CardStackUpgradeDTO GameConfig::CardStackUpgrade;
IAPStoreConfigurationsDTO GameConfig::IAPStoreConfigurations;
IAPProductCatalogDTO GameConfig::IAPProductsCatalog;
GeneralConfigDTO GameConfig::GeneralConfig;
EventTierCalculatorConfig GameConfig::EventTierCalculatorConfig;
LeagueCalculatorConfigDTO GameConfig::LeagueCalculatorConfig;
CarPartValueCalculatorConfigDTO GameConfig::CarPartValueCalculatorConfig;

std::optional<float> GameConfig::RemoteSetting(std::string_view name) {
    const auto found = RemoteSettings.find(name);
    return found == RemoteSettings.end() ? std::nullopt : std::optional(found->second);
}

static void Keep(const auto& document, auto& place) {
    if (document) place = *document;
}

static void KeepCups(const CupsConfigDTO& cups) {
    auto& kept = GameConfig::Cups.Cups;
    kept = cups.Cups;
    const std::pair<const char*, const std::optional<std::vector<CupConfigDTO>>&> named[] = {
        {"ab", cups.ABTestingCups},  {"rally", cups.RallyCups},     {"tutorial", cups.TutorialCups},
        {"street", cups.StreetCups}, {"touring", cups.TouringCups}, {"daily", cups.DailyCups},
        {"drift", cups.DriftCups},
    };
    for (const auto& [league, all] : named)
        if (all) kept[league] = *all;
    for (auto& [league, all] : kept)
        std::erase_if(all, [](const CupConfigDTO& cup) {
            return cup.ContentVersion > ContentVersionConstants::CupContentVersion;
        });
}

void GameConfig::Initialize(const ConfigDTO& config) {
    Keep(config.ChestCycle, ChestCycle);
    Keep(config.BuildGeneral, BuildGeneral);
    Keep(config.CardStackUpgrade, CardStackUpgrade);
    if (config.LootBoxConfigGeneral) {
        LootBoxGeneralConfig = *config.LootBoxConfigGeneral;
        if (const auto coins = RemoteSetting("CoinBaseMultiplier")) LootBoxGeneralConfig.CoinBaseMultiplier = *coins;
        if (const auto gems = RemoteSetting("GemBaseMultiplier")) LootBoxGeneralConfig.GemBaseMultiplier = *gems;
        if (const auto parts = RemoteSetting("CarPartGeneralDropAmountMultiplier"))
            LootBoxGeneralConfig.CarPartGeneralDropAmountMultiplier = static_cast<double>(*parts);
    }
    if (config.LeagueCalculatorConfig) {
        LeagueCalculatorConfig = *config.LeagueCalculatorConfig;
        EventTierCalculatorConfig = LeagueCalculatorConfig.EventTierCalculatorConfig;
    }
    Keep(config.LeagueRewards, RewardsGeneralConfig);
    Keep(config.CarPartValueCalculatorConfig, CarPartValueCalculatorConfig);
    Keep(config.Economy, Economy);
    if (config.CupsData) KeepCups(*config.CupsData);
    Keep(config.StoreCatalog, Shop);
    Keep(config.IAPStoresConfig, IAPStoreConfigurations);
    Keep(config.IAPProductsCatalogConfig, IAPProductsCatalog);
    Keep(config.CupScoring, CupScoreConfig);
    Keep(config.RewardTracks, RewardTrackConfig);
    Keep(config.GeneralConfig, GeneralConfig);
}

float GameConfig::InitialDifficulty(std::string_view league) {
    for (const auto& values : CupScoreConfig.LeagueDifficultyChangeValues)
        if (values.Id == league || values.Id.empty()) return values.InitialValue;
    LogWarning("No difficulty is set for the league " + std::string(league));
    return 1;
}

// A line of content/config/career-road.json: the road's rewards follow it, so that its length can change without
// writing each of them.
struct CareerRewardRule {
    int At = 0, Every = 0, From = 0;
    std::string Id;
    vexa::RewardType RewardType{};
    int Amount = 0, PerStep = 0;

    bool Fits(int step) const { return At > 0 ? step == At : Every > 0 && step % Every == From; }

    static void Describe(auto& type) {
        type.Field("At", &CareerRewardRule::At);
        type.Field("Every", &CareerRewardRule::Every);
        type.Field("From", &CareerRewardRule::From);
        type.Field("Id", &CareerRewardRule::Id);
        type.Field("RewardType", &CareerRewardRule::RewardType);
        type.Field("Amount", &CareerRewardRule::Amount);
        type.Field("PerStep", &CareerRewardRule::PerStep);
    }
};

static std::vector<RewardDataDTO> CareerRewards(int steps, Problems& problems) {
    const auto rules = FromJson<std::vector<CareerRewardRule>>(
        Files::ReadJson(Files::Content() / "config/career-road.json"), &problems);
    std::vector<RewardDataDTO> rewards;
    for (int step = 1; step <= steps; ++step) {
        RewardDataDTO& reward = rewards.emplace_back();
        for (const CareerRewardRule& rule : rules)
            if (rule.Fits(step)) reward = {rule.Id, rule.RewardType, rule.Amount + rule.PerStep * step};
    }
    return rewards;
}

// In the order of ProjectEnums::ConfigID: the file, and what the document is called inside a ConfigDTO.
struct Document {
    const char *File, *Key;
};
static constexpr Document documents[] = {
    {"config/chest-values.json", "GENERAL_LOOT"},
    {"config/part-values.json", "CARPART_VALUE_CALCULATOR_CONFIG"},
    {"config/leagues.json", "LEAGUE_CALCULATOR_CONFIG"},
    {"config/league-rewards.json", "LEAGUE_REWARDS"},
    {"config/economy.json", "ECONOMY"},
    {"config/difficulty.json", "CUP_SCORING"},
    {"config/shop.json", "STORE_CATALOG_CONFIG"},
    {"config/cups.json", "CUPS_NEW"},
    {"config/reward-tracks.json", "REWARD_TRACKS"},
    {"config/chest-cycle.json", "CHEST_CYCLE"},
    {"config/builds.json", "BUILD_GENERAL"},
    {"config/card-upgrades.json", "CARD_STACK_UPGRADE"},
    {"config/purchase-stores.json", "IAP_STORES_CONFIG"},
    {"config/purchase-products.json", "IAP_PRODUCTS_CATALOG_CONFIG"},
    {"config/general.json", "GENERAL"},
};
static_assert(std::size(documents) == static_cast<std::size_t>(ProjectEnums::ConfigID::GeneralConfigDTO) + 1);

std::vector<std::string> GameConfig::Documents() {
    std::vector<std::string> files;
    for (const Document& document : documents) files.emplace_back(document.File);
    return files;
}

ConfigDTO GameConfig::Load(const std::vector<std::string>& files, Problems& problems) {
    Json all = Json::Object();
    for (std::size_t i = 0; i < std::size(documents); ++i) {
        Json json = i < files.size() ? Files::ReadJson(Files::Content() / files[i]) : Json();
        if (json.IsNull()) throw std::runtime_error(std::string(documents[i].File) + " is missing or damaged");
        all.Set(documents[i].Key, std::move(json));
    }
    ConfigDTO config = FromJson<ConfigDTO>(all, &problems);
    if (config.RewardTracks && !config.RewardTracks->empty()) {
        RewardTrackDTO& career = config.RewardTracks->front();
        career.TrackRewards = CareerRewards(static_cast<int>(career.UnlockRequirements.size()), problems);
        if (!career.TrackRewards.empty()) career.TrackRewards.back().Rank = 1;
    }
    return config;
}

}  // namespace vexa
