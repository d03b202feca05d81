#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "backend/Rewards.h"

namespace vexa {

enum class RewardTrackType { Career, DailyMedal, Login, DailyObjective, VIPLogin };
inline std::span<const std::string_view> NamesOf(RewardTrackType) {
    static constexpr std::string_view names[] = {"Career", "DailyMedal", "Login", "DailyObjective", "VIPLogin"};
    return names;
}

// A row of steps, each of which brings the player a reward. It is read from content/config/reward-tracks.json.
struct RewardTrackDTO {
    std::string Id;
    RewardTrackType TrackType{};
    std::vector<int> UnlockRequirements;      // progress needed for each step
    std::vector<RewardDataDTO> TrackRewards;  // one for each step
    std::string NextTrackId;                  // the track that follows; empty for none
    int ResetTime = 0;                        // unused
    int MaximumResets = 0;                    // how often it begins anew on one day

    static void Describe(auto& type) {
        type.Field("Id", &RewardTrackDTO::Id);
        type.Field("TrackType", &RewardTrackDTO::TrackType);
        type.Field("UnlockRequirements", &RewardTrackDTO::UnlockRequirements);
        type.Field("TrackRewards", &RewardTrackDTO::TrackRewards);
        type.Field("NextTrackId", &RewardTrackDTO::NextTrackId);
        type.Field("ResetTime", &RewardTrackDTO::ResetTime);
        type.Field("MaximumResets", &RewardTrackDTO::MaximumResets);
    }
};

// content/config/chest-cycle.json: chests that a player gets one after the other. Read only in src/spare so far.
struct ChestCycleDTO {
    std::vector<std::string> ChestList;
    std::vector<std::string> TutorialChestList;
    std::vector<std::string> SpecialChestList;
    std::vector<std::string> VIPChestList;

    static void Describe(auto& type) {
        type.Field("ChestList", &ChestCycleDTO::ChestList);
        type.Field("TutorialChestList", &ChestCycleDTO::TutorialChestList);
        type.Field("SpecialChestList", &ChestCycleDTO::SpecialChestList);
        type.Field("VIPChestList", &ChestCycleDTO::VIPChestList);
    }
};

}  // namespace vexa
