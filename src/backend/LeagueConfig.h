#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/ConfigBase.h"
#include "backend/Rewards.h"

// Leagues, their cups and their opponents, as files in content/config/ describe them. None of these files has the
// fields that are called unused here. They stay because they are part of the public interface.
namespace vexa {

// How EventTierCalculator cuts the participants of an event into tiers.
struct EventTierCalculatorConfig {
    std::vector<float> TierDistributionPercentages;  // the share of participants in each tier, 0..1
    // For each tier: 1 for a share of all participants, 0 for a share of those left over by the earlier tiers.
    std::vector<std::uint8_t> CalculatedFromFullPoolSize;

    static void Describe(auto& type) {
        type.Field("TierDistributionPercentages", &EventTierCalculatorConfig::TierDistributionPercentages);
        type.Field("CalculatedFromFullPoolSize", &EventTierCalculatorConfig::CalculatedFromFullPoolSize);
    }
};

// Unused.
struct ELOCalculatorConfigDTO {
    std::vector<int> ConstantK;
    std::vector<int> ConstantELO;
    std::vector<float> WinMultiplier;
    std::vector<float> LossMultiplier;
    std::vector<float> WinInitialScore;
    std::vector<float> LossInitialScore;

    static void Describe(auto& type) {
        type.Field("ConstantK", &ELOCalculatorConfigDTO::ConstantK);
        type.Field("ConstantELO", &ELOCalculatorConfigDTO::ConstantELO);
        type.Field("WinMultiplier", &ELOCalculatorConfigDTO::WinMultiplier);
        type.Field("LossMultiplier", &ELOCalculatorConfigDTO::LossMultiplier);
        type.Field("WinInitialScore", &ELOCalculatorConfigDTO::WinInitialScore);
        type.Field("LossInitialScore", &ELOCalculatorConfigDTO::LossInitialScore);
    }
};

// The file leagues.json.
struct LeagueCalculatorConfigDTO : ConfigBaseDTO {
    std::vector<int> LeagueClimbRequisites;  // trophies at which each tier of the career begins
    vexa::EventTierCalculatorConfig EventTierCalculatorConfig;
    int LeagueTierAmount = 0;  // only src/spare reads it
    // All fields below are unused.
    int MinimumTrophyAmount = 0;
    std::vector<int> LeagueDropRequisites;
    ELOCalculatorConfigDTO ELOCalculatorConfigH2H;
    ELOCalculatorConfigDTO ELOCalculatorConfigChampionship;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("MinimumTrophyAmount", &LeagueCalculatorConfigDTO::MinimumTrophyAmount);
        type.Field("LeagueTierAmount", &LeagueCalculatorConfigDTO::LeagueTierAmount);
        type.Field("LeagueClimbRequisites", &LeagueCalculatorConfigDTO::LeagueClimbRequisites);
        type.Field("LeagueDropRequisites", &LeagueCalculatorConfigDTO::LeagueDropRequisites);
        type.Field("EventTierCalculatorConfig", &LeagueCalculatorConfigDTO::EventTierCalculatorConfig);
        type.Field("ELOCalculatorConfigH2H", &LeagueCalculatorConfigDTO::ELOCalculatorConfigH2H);
        type.Field("ELOCalculatorConfigChampionship", &LeagueCalculatorConfigDTO::ELOCalculatorConfigChampionship);
    }
};

// Unused.
struct LeagueRewardSetConfigDTO {
    std::string LeagueTierName;
    int ThemeUnlock = 0;
    int SurfaceTypeUnlock = 0;
    int CoinDropAmount = 0;
    int GemDropAmount = 0;
    int ChestDropAmount = 0;
    int ChestDropType = 0;
    std::string BlueprintTargetCar;
    int CupTypeUnlock = 0;

    static void Describe(auto& type) {
        type.Field("LeagueTierName", &LeagueRewardSetConfigDTO::LeagueTierName);
        type.Field("ThemeUnlock", &LeagueRewardSetConfigDTO::ThemeUnlock);
        type.Field("SurfaceTypeUnlock", &LeagueRewardSetConfigDTO::SurfaceTypeUnlock);
        type.Field("CoinDropAmount", &LeagueRewardSetConfigDTO::CoinDropAmount);
        type.Field("GemDropAmount", &LeagueRewardSetConfigDTO::GemDropAmount);
        type.Field("ChestDropAmount", &LeagueRewardSetConfigDTO::ChestDropAmount);
        type.Field("ChestDropType", &LeagueRewardSetConfigDTO::ChestDropType);
        type.Field("BlueprintTargetCar", &LeagueRewardSetConfigDTO::BlueprintTargetCar);
        type.Field("CupTypeUnlock", &LeagueRewardSetConfigDTO::CupTypeUnlock);
    }
};

// Unused.
struct RewardSetConfigDTO {
    std::vector<CurrencyInfoDTO> Currencies;

    static void Describe(auto& type) { type.Field("Currencies", &RewardSetConfigDTO::Currencies); }
};

// The file league-rewards.json.
struct LeagueRewardsConfigDTO : ConfigBaseDTO {
    std::vector<RewardDataDTO> BonusOfferRewards;  // after a race one of them is offered for an advertisement
    // All fields below are unused.
    std::vector<LeagueRewardSetConfigDTO> LeagueRewards;
    std::vector<RewardSetConfigDTO> LoginRewards;
    std::vector<std::vector<CurrencyInfoDTO>> RaceRewards;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("LeagueRewards", &LeagueRewardsConfigDTO::LeagueRewards);
        type.Field("BonusOfferRewards", &LeagueRewardsConfigDTO::BonusOfferRewards);
        type.Field("LoginRewards", &LeagueRewardsConfigDTO::LoginRewards);
        type.Field("RaceRewards", &LeagueRewardsConfigDTO::RaceRewards);
    }
};

// Unused.
struct RaceRewardConfigDTO {
    std::vector<std::vector<CurrencyInfoDTO>> RewardTable;

    static void Describe(auto& type) { type.Field("RewardTable", &RaceRewardConfigDTO::RewardTable); }
};

// How strong the opponents in one league are: InitialValue, multiplied by a factor. AiDifficultyCalculator works out
// the factor from the cups that the player has won and lost.
struct LeagueDifficultyChangeValues {
    std::string Id;          // of the league; empty for all
    float InitialValue = 0;  // the strength when the factor is 1
    float MinimumValue = 0;  // the factor is never smaller
    float MaximumValue = 0;  // the factor is never larger
    // A streak of N won cups multiplies the factor by (1 + WinStepMultiplier) ^ (WinStepPower * N).
    float WinStepPower = 0;
    float WinStepMultiplier = 0;
    // The same for lost cups.
    float LoseStepPower = 0;
    float LoseStepMultiplier = 0;
    std::vector<float> DifficultyChange;  // unused

    static void Describe(auto& type) {
        type.Field("Id", &LeagueDifficultyChangeValues::Id);
        type.Field("InitialValue", &LeagueDifficultyChangeValues::InitialValue);
        type.Field("MinimumValue", &LeagueDifficultyChangeValues::MinimumValue);
        type.Field("MaximumValue", &LeagueDifficultyChangeValues::MaximumValue);
        type.Field("WinStepPower", &LeagueDifficultyChangeValues::WinStepPower);
        type.Field("WinStepMultiplier", &LeagueDifficultyChangeValues::WinStepMultiplier);
        type.Field("LoseStepPower", &LeagueDifficultyChangeValues::LoseStepPower);
        type.Field("LoseStepMultiplier", &LeagueDifficultyChangeValues::LoseStepMultiplier);
        type.Field("DifficultyChange", &LeagueDifficultyChangeValues::DifficultyChange);
    }
};

// The file difficulty.json.
struct CupScoringDTO : ConfigBaseDTO {
    float PurchaseDifficultyChangeValue = 0;  // unused
    std::vector<vexa::LeagueDifficultyChangeValues> LeagueDifficultyChangeValues;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("PurchaseDifficultyChangeValue", &CupScoringDTO::PurchaseDifficultyChangeValue);
        type.Field("LeagueDifficultyChangeValues", &CupScoringDTO::LeagueDifficultyChangeValues);
    }
};

struct CupTrackConfigDTO {
    std::string Id;
    int Laps = 0;

    static void Describe(auto& type) {
        type.Field("Id", &CupTrackConfigDTO::Id);
        type.Field("Laps", &CupTrackConfigDTO::Laps);
    }
};

struct CupConfigDTO {
    int ContentVersion = 0;  // the game leaves out cups of a later version than its own
    std::vector<CupTrackConfigDTO> Tracks;
    int RankRequirement = 0;  // the rank that a player needs; -1 marks the first cup of a new player
    std::string CupName;      // unused
    std::string CupId;

    static void Describe(auto& type) {
        type.Field("ContentVersion", &CupConfigDTO::ContentVersion);
        type.Field("Tracks", &CupConfigDTO::Tracks);
        type.Field("RankRequirement", &CupConfigDTO::RankRequirement);
        type.Field("CupName", &CupConfigDTO::CupName);
        type.Field("CupId", &CupConfigDTO::CupId);
    }
};

// The file cups.json.
struct CupsConfigDTO : ConfigBaseDTO {
    std::map<std::string, std::vector<CupConfigDTO>> Cups;  // by the league's id
    // The cups of single leagues. A list that is in the file replaces the league's list in `Cups`.
    std::optional<std::vector<CupConfigDTO>> ABTestingCups;
    std::optional<std::vector<CupConfigDTO>> TutorialCups;
    std::optional<std::vector<CupConfigDTO>> StreetCups;
    std::optional<std::vector<CupConfigDTO>> RallyCups;
    std::optional<std::vector<CupConfigDTO>> TouringCups;
    std::optional<std::vector<CupConfigDTO>> DriftCups;
    std::optional<std::vector<CupConfigDTO>> DailyCups;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("Cups", &CupsConfigDTO::Cups);
        type.Field("ABTestingCups", &CupsConfigDTO::ABTestingCups);
        type.Field("TutorialCups", &CupsConfigDTO::TutorialCups);
        type.Field("StreetCups", &CupsConfigDTO::StreetCups);
        type.Field("RallyCups", &CupsConfigDTO::RallyCups);
        type.Field("TouringCups", &CupsConfigDTO::TouringCups);
        type.Field("DriftCups", &CupsConfigDTO::DriftCups);
        type.Field("DailyCups", &CupsConfigDTO::DailyCups);
    }
};

}  // namespace vexa
