#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

enum class RewardType {
    Car,
    Part,
    Chest,
    LeagueUnlock,
    Currency,
    CommonCard,  // this type and the next three: cards drawn from all that have this rarity
    RareCard,
    EpicCard,
    LegendaryCard,
    CardDrop,           // cards of the car or part that Id names
    CardUnlock,         // unused
    RewardTrackUnlock,  // a rank
    Trophies,
    LeagueCardDrop,  // cards that are drawn from those of a league
    SilverChestPoints,
    EventMilestonePoints
};
inline std::span<const std::string_view> NamesOf(RewardType) {
    static constexpr std::string_view names[] = {"Car",
                                                 "Part",
                                                 "Chest",
                                                 "LeagueUnlock",
                                                 "Currency",
                                                 "CommonCard",
                                                 "RareCard",
                                                 "EpicCard",
                                                 "LegendaryCard",
                                                 "CardDrop",
                                                 "CardUnlock",
                                                 "RewardTrackUnlock",
                                                 "Trophies",
                                                 "LeagueCardDrop",
                                                 "SilverChestPoints",
                                                 "EventMilestonePoints"};
    return names;
}

// Id names a currency, a chest, a card or a league, as the type says.
struct RewardDataDTO {
    std::string Id;
    vexa::RewardType RewardType{};
    int Amount = 0;
    int Rank = 0;  // the rank that the player reaches by it; 0 for none
    // The name of the claim, for a reward that the player can claim only once (see ClaimData). It is set when he claims
    // the reward.
    std::string Claim = {};

    static void Describe(auto& type) {
        type.Field("Id", &RewardDataDTO::Id);
        type.Field("RewardType", &RewardDataDTO::RewardType);
        type.Field("Amount", &RewardDataDTO::Amount);
        type.Field("Rank", &RewardDataDTO::Rank);
    }
};

// The rewards as screens show them: equal ones added up, except those that bring a rank.
inline std::vector<RewardDataDTO> Summed(const std::vector<RewardDataDTO>& rewards) {
    std::vector<RewardDataDTO> sums;
    for (const RewardDataDTO& reward : rewards) {
        const auto same = std::ranges::find_if(sums, [&](const auto& sum) {
            return sum.Id == reward.Id && sum.RewardType == reward.RewardType && sum.Rank == 0 && reward.Rank == 0;
        });
        if (same == sums.end())
            sums.push_back(reward);
        else
            same->Amount += reward.Amount;
    }
    return sums;
}

struct CurrencyInfoDTO {
    std::string Id;
    int Amount = 0;

    static void Describe(auto& type) {
        type.Field("Id", &CurrencyInfoDTO::Id);
        type.Field("Amount", &CurrencyInfoDTO::Amount);
    }
};

}  // namespace vexa
