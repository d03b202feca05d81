#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// All that is stored of one track.
struct RewardTrackProgressData {
    std::string Id;  // of its configuration, its league or its objective
    float ProgressAmount = 0;
    int ClaimedRewardIndex = -1;  // the last one claimed
    std::int64_t ResetTime = -1;  // server time
    // The money that today's claim has brought, by currency: who claims it on two devices at one time is paid once.
    std::optional<std::map<std::string, int>> Paid;

    RewardTrackProgressData() = default;
    explicit RewardTrackProgressData(std::string id) : Id(std::move(id)) {}

    static void Describe(auto& type) {
        type.Field("Id", &RewardTrackProgressData::Id);
        type.Field("ProgressAmount", &RewardTrackProgressData::ProgressAmount);
        type.Field("ClaimedRewardIndex", &RewardTrackProgressData::ClaimedRewardIndex);
        type.Field("ResetTime", &RewardTrackProgressData::ResetTime);
        type.Field("Paid", &RewardTrackProgressData::Paid);
    }
};

// The stored form of all tracks.
struct TrackProgressions {
    std::vector<RewardTrackProgressData> Progressions;
    std::vector<std::string> Completed;

    static void Describe(auto& type) {
        type.Field("Progressions", &TrackProgressions::Progressions);
        type.Field("Completed", &TrackProgressions::Completed);
    }
};

}  // namespace vexa
