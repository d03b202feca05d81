#pragma once

#include <string>
#include <vector>

#include "backend/Rewards.h"

namespace vexa {

struct RaceEventReward {
    int PointsRequired = 0;
    RewardDataDTO Reward;

    static void Describe(auto& type) {
        type.Field("PointsRequired", &RaceEventReward::PointsRequired);
        type.Field("Reward", &RaceEventReward::Reward);
    }
};

struct RaceEventPlacementReward {
    // Only a label, such as "1st" or "Top 10%". The player reads its translation, or the label itself if it has none.
    std::string Position;
    std::vector<RewardDataDTO> Rewards;

    static void Describe(auto& type) {
        type.Field("Position", &RaceEventPlacementReward::Position);
        type.Field("Rewards", &RaceEventPlacementReward::Rewards);
    }
};

// What the challenge of a featured car pays: some rewards for the points that a player collects, and some for the place
// that he has when the challenge ends.
class RaceEventRewards {
public:
    float PointsFactor = 1;     // multiplies the points that are won in the featured car
    float AttributeFactor = 1;  // multiplies the strength of that car
    int Offers = 0;             // how often the featured car's pack can be bought
    std::vector<RaceEventReward> milestoneRewards;
    std::vector<RaceEventPlacementReward> PlacementRewards;  // the winner's first

    // Reads content/catalog/car-challenge.json.
    static RaceEventRewards For(const std::string& featuredCarId);

    // The first milestone above `points`; null when all are reached.
    const RaceEventReward* GetNextReward(int points) const;
    // The last milestone that `points` reach; null before the first.
    const RaceEventReward* GetAchievedReward(int points) const;
    static bool IsInTopPercentage(int placement, int participantCount, float requiredPct);
    // Returns what the player gets for his place at the end. Places count from 1. A `placement` of 0 means that the
    // player has no place: then he gets the last and smallest reward. `text` is set to what he reads about his place.
    const RaceEventPlacementReward& GetPlacementReward(int placement, int participantCount, std::string& text) const;

    static void Describe(auto& type) {
        using R = RaceEventRewards;
        type.Field("PointsFactor", &R::PointsFactor);
        type.Field("AttributeFactor", &R::AttributeFactor);
        type.Field("Offers", &R::Offers);
        type.Field("Milestones", &R::milestoneRewards);
        type.Field("Places", &R::PlacementRewards);
    }
};

}  // namespace vexa
