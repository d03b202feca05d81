#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "backend/ConfigBase.h"
#include "backend/Rewards.h"

namespace vexa {

// What may come between two races.
enum class InterstitialType { None, ForcedAd, RewardedAd, SpecialFree, Bundle };
inline std::span<const std::string_view> NamesOf(InterstitialType) {
    static constexpr std::string_view names[] = {"None", "ForcedAd", "RewardedAd", "SpecialFree", "Bundle"};
    return names;
}

struct FacebookRewards {
    int FacebookConnectedReward = 0;  // coins for linking an account
    int OrvelLikedReward = 0;         // unused

    static void Describe(auto& type) {
        type.Field("FacebookConnectedReward", &FacebookRewards::FacebookConnectedReward);
        type.Field("OrvelLikedReward", &FacebookRewards::OrvelLikedReward);
    }
};

// content/config/economy.json.
struct EconomyDTO : ConfigBaseDTO {
    double GemToCoinRatio = 0;                 // gems for each missing coin
    std::vector<double> GeneralRarityWeights;  // how often a drawn card is of each rarity
    // At the end of a daily event, its ranking is cut into tiers. Each tier has a reward, and the best tier comes
    // first.
    std::vector<RewardDataDTO> DailyRaceEventRewards;
    std::vector<RewardDataDTO> VipDailyRaceEventRewards;  // instead of DailyRaceEventRewards in events for VIP players
    int StartingEventTicketAmount = 0;
    int MaxFreeTicketsAmount = 0;  // a player with this many tickets gets no further free ones
    int TicketGainTime = 0;        // seconds until the player gets another free ticket
    int TicketsPerAd = 0;
    // The breaks between races, in their order: the first comes after one race, the second after the next race, and so
    // on. Players who have bought a bundle have their own list. So far, only code in src/spare reads the two lists.
    std::vector<InterstitialType> NormalAdCycle;
    std::vector<InterstitialType> BundlePurchaserAdCycle;
    int InterstitialQueueStartIndex = 0;  // the place in these lists where a new player begins
    int InterstitialQueueResetIndex = 0;  // the place in these lists where each new day begins
    vexa::FacebookRewards FacebookRewards;
    // Two factors for scalable chests, which the game doesn't have yet: one for all players, and a further one for VIP
    // players. They change the number of cards that the shop shows, and the coins in the chest. The chest's real cards
    // don't depend on them.
    double GeneralChestCardAmountMultiplier = 0;
    float VIPChestCardAmountMultiplier = 0;
    int EarlyAccessBundleGemPrice = 0;  // the price of a bundle for a league that the player hasn't reached
    // Daily objectives pay more to players of a higher level. Each level above the first adds this share of what the
    // objective pays at level 1.
    float DailyObjectiveCoinMultiplier = 0;
    float DailyObjectiveGemMultiplier = 0;
    // In spite of its name, this is the share of the wait that remains: with 0.2, VIP players wait only a
    // fifth of the usual time for a chest that opens with time. The free chest isn't one of these.
    float VIPChestOpeningTimeReduction = 0;
    int TeamUpdatePrice = 0;  // gems that a leader pays to change his team's name or emblem
    // Races fill crates with points from a tank. These are the prices for refilling the tank at once: the day's first
    // refill, the second, and so on.
    std::vector<int> RefuelPricesGems;
    // In each week, the boards of a team have a tier. The first list has the reward for a task on a board, tier by
    // tier. The second list has the reward for a board whose tasks are all done.
    std::vector<RewardDataDTO> TeamBoardTaskRewardByTier;
    std::vector<RewardDataDTO> TeamBoardClearRewardByTier;
    // All fields below are unused.
    double GemToTimeRatio = 0;
    int MedalBoxCooldownTime = 0;
    int MedalBoxBackgroundResetTime = 0;
    int MedalsRequiredForUnlock = 0;
    std::vector<int> MedalCardRarityAmounts;
    std::vector<double> MedalCardRarityAmountIncrease;
    double GeneralChestCoinAmountMultiplier = 0;
    int GemTicketStackSize = 0;
    int GemTicketStackPrice = 0;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("GemToCoinRatio", &EconomyDTO::GemToCoinRatio);
        type.Field("GemToTimeRatio", &EconomyDTO::GemToTimeRatio);
        type.Field("MedalBoxCooldownTime", &EconomyDTO::MedalBoxCooldownTime);
        type.Field("MedalBoxBackgroundResetTime", &EconomyDTO::MedalBoxBackgroundResetTime);
        type.Field("MedalsRequiredForUnlock", &EconomyDTO::MedalsRequiredForUnlock);
        type.Field("GeneralRarityWeights", &EconomyDTO::GeneralRarityWeights);
        type.Field("DailyRaceEventRewards", &EconomyDTO::DailyRaceEventRewards);
        type.Field("VipDailyRaceEventRewards", &EconomyDTO::VipDailyRaceEventRewards);
        type.Field("StartingEventTicketAmount", &EconomyDTO::StartingEventTicketAmount);
        type.Field("MaxFreeTicketsAmount", &EconomyDTO::MaxFreeTicketsAmount);
        type.Field("TicketGainTime", &EconomyDTO::TicketGainTime);
        type.Field("TicketsPerAd", &EconomyDTO::TicketsPerAd);
        type.Field("NormalAdCycle", &EconomyDTO::NormalAdCycle);
        type.Field("BundlePurchaserAdCycle", &EconomyDTO::BundlePurchaserAdCycle);
        type.Field("FacebookRewards", &EconomyDTO::FacebookRewards);
        type.Field("MedalCardRarityAmounts", &EconomyDTO::MedalCardRarityAmounts);
        type.Field("MedalCardRarityAmountIncrease", &EconomyDTO::MedalCardRarityAmountIncrease);
        type.Field("GeneralChestCardAmountMultiplier", &EconomyDTO::GeneralChestCardAmountMultiplier);
        type.Field("GeneralChestCoinAmountMultiplier", &EconomyDTO::GeneralChestCoinAmountMultiplier);
        type.Field("InterstitialQueueResetIndex", &EconomyDTO::InterstitialQueueResetIndex);
        type.Field("InterstitialQueueStartIndex", &EconomyDTO::InterstitialQueueStartIndex);
        type.Field("EarlyAccessBundleGemPrice", &EconomyDTO::EarlyAccessBundleGemPrice);
        type.Field("DailyObjectiveCoinMultiplier", &EconomyDTO::DailyObjectiveCoinMultiplier);
        type.Field("DailyObjectiveGemMultiplier", &EconomyDTO::DailyObjectiveGemMultiplier);
        type.Field("GemTicketStackSize", &EconomyDTO::GemTicketStackSize);
        type.Field("GemTicketStackPrice", &EconomyDTO::GemTicketStackPrice);
        type.Field("VIPChestCardAmountMultiplier", &EconomyDTO::VIPChestCardAmountMultiplier);
        type.Field("VIPChestOpeningTimeReduction", &EconomyDTO::VIPChestOpeningTimeReduction);
        type.Field("TeamUpdatePrice", &EconomyDTO::TeamUpdatePrice);
        type.Field("RefuelPricesGems", &EconomyDTO::RefuelPricesGems);
        type.Field("TeamBoardTaskRewardByTier", &EconomyDTO::TeamBoardTaskRewardByTier);
        type.Field("TeamBoardClearRewardByTier", &EconomyDTO::TeamBoardClearRewardByTier);
    }
};

}  // namespace vexa
