#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace vexa {

// All that is stored of one reward track.
struct RewardTrackProgressData {
    std::string Id;  // of its configuration, its league or its objective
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

// A reward that can be had only once, and what it gave. When two devices have claimed the same one, the player keeps
// only one gain.
struct ClaimData {
    std::string Id;
    std::map<std::string, int> Gained;  // money, cards and the like by their ids; below 0 what was used up for it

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
