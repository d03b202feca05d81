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
    // The four types from here to LegendaryCard are for cards that are drawn from all cards of one rarity.
    CommonCard,
    RareCard,
    EpicCard,
    LegendaryCard,
    CardDrop,           // cards of the car or part that Id names
    CardUnlock,         // unused
    RewardTrackUnlock,  // the rank that RewardDataDTO::Rank names
    Trophies,
    LeagueCardDrop,       // cards that are drawn from those of a league
    SilverChestPoints,    // crate points: with enough of them, the player gets a crate
    EventMilestonePoints  // points in the challenge of a car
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
    // Some rewards can be claimed only once. When the player claims such a reward, this is set to the name under which
    // his record keeps the claim: ClaimData::Id.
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
