#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// All that is stored of one reward track.
struct RewardTrackProgressData {
    // Depends on the kind of track: the id of its configuration, of its league or of its daily objective.
    std::string Id;
    float ProgressAmount = 0;
    int ClaimedRewardIndex = -1;  // the last reward claimed, from 0; -1: none yet
    std::int64_t ResetTime = -1;  // the server's time at which the track's day ends; -1: none

    RewardTrackProgressData() = default;
    explicit RewardTrackProgressData(std::string id) : Id(std::move(id)) {}

    static void Describe(auto& type) {
        type.Field("Id", &RewardTrackProgressData::Id);
        type.Field("ProgressAmount", &RewardTrackProgressData::ProgressAmount);
        type.Field("ClaimedRewardIndex", &RewardTrackProgressData::ClaimedRewardIndex);
        type.Field("ResetTime", &RewardTrackProgressData::ResetTime);
    }
};

// A reward that the player can claim only once, and what it gave him. If he has claimed it on two devices, he keeps
// what it gave on one of them.
struct ClaimData {
    std::string Id;
    // Amounts of money, cards and the like, by their ids. An amount below 0 is what the player paid.
    std::map<std::string, int> Gained;

    static void Describe(auto& type) {
        type.Field("Id", &ClaimData::Id);
        type.Field("Gained", &ClaimData::Gained);
    }
};

// The stored form of all reward tracks.
struct TrackProgressions {
    std::vector<RewardTrackProgressData> Progressions;
    std::vector<std::string> Completed;  // ids of reward tracks
    std::vector<ClaimData> Claims;       // the latest ones

    static void Describe(auto& type) {
        type.Field("Progressions", &TrackProgressions::Progressions);
        type.Field("Completed", &TrackProgressions::Completed);
        type.Field("Claims", &TrackProgressions::Claims);
    }
};

}  // namespace vexa
