/*
 * Loads the challenge's reward table for one featured car and looks up rewards in it by points or
 * by final place. For builds a filled-in copy that the controller holds while an event is active;
 * the lookups only read that copy. They return pointers and references into its vectors, so a
 * result must not be used after the controller takes up another event.
 */
#include "career/events/RaceEventRewards.h"

#include <algorithm>
#include <ranges>

#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {

static constexpr const char* Featured = "featured";  // the file says this instead of the featured car's id

RaceEventRewards RaceEventRewards::For(const std::string& featuredCarId) {
    // Read once per run; the car's id goes into a fresh object below, so the placeholder stays
    // intact for the next event's car.
    static const Json authored = Files::ReadJson(Files::Content() / "catalog/car-challenge.json");
    auto rewards = FromJson<RaceEventRewards>(authored);
    const auto nameCar = [&](RewardDataDTO& reward) {
        if (reward.Id == Featured) reward.Id = featuredCarId;
    };
    for (RaceEventReward& milestone : rewards.milestoneRewards) nameCar(milestone.Reward);
    for (RaceEventPlacementReward& place : rewards.PlacementRewards) std::ranges::for_each(place.Rewards, nameCar);
    return rewards;
}

const RaceEventReward* RaceEventRewards::GetNextReward(int points) const {
    const auto next = std::ranges::find_if(milestoneRewards, [=](const auto& m) { return m.PointsRequired > points; });
    return next == milestoneRewards.end() ? nullptr : &*next;
}

// Keeps overwriting the match, so the last one in list order wins: this is the highest only if the
// milestones ascend.
const RaceEventReward* RaceEventRewards::GetAchievedReward(int points) const {
    const RaceEventReward* achieved = nullptr;
    for (const RaceEventReward& milestone : milestoneRewards)
        if (milestone.PointsRequired <= points) achieved = &milestone;
    return achieved;
}

bool RaceEventRewards::IsInTopPercentage(int placement, int participantCount, float requiredPct) {
    // The floor of 1 prevents a division by zero on an empty board. Place 30 of 200 gives 15,
    // which misses 10 but meets 25.
    return static_cast<float>(placement) / static_cast<float>(std::max(1, participantCount)) * 100 <= requiredPct;
}

const RaceEventPlacementReward& RaceEventRewards::GetPlacementReward(int placement, int participantCount,
                                                                     std::string& text) const {
    // PlacementRewards has eight rows: 0 to 2 for the first three places, 3 for the 4th to the 10th place, 4 to 6 for
    // these brackets, and 7 for all others.
    struct Bracket {
        float Percent;
        std::size_t Row;
        const char* Term;
    };
    static constexpr Bracket brackets[] = {
        {10, 4, "Events/Challenge/Top 10"}, {25, 5, "Events/Challenge/Top 25"}, {50, 6, "Events/Challenge/Top 50"}};
    // The controller passes -1 for a player who isn't on the board.
    if (placement <= 0) {
        text = Localization::Translate("Events/Challenge/No Rank");
        return PlacementRewards.back();
    }
    text = Localization::Translate("Events/Challenge/Rank", std::to_string(placement));
    // Place 2 gives row 1; place 7 is capped to 4 and gives row 3. This precedes the percentages,
    // so 10th of 12 still gets row 3.
    if (placement <= 10) return PlacementRewards[static_cast<std::size_t>(std::min(placement, 4)) - 1];
    // Percentages ascend, so the first match is the narrowest bracket.
    for (const Bracket& bracket : brackets)
        if (IsInTopPercentage(placement, participantCount, bracket.Percent)) {
            text += Localization::Translate(bracket.Term);
            return PlacementRewards[bracket.Row];
        }
    return PlacementRewards.back();
}

}  // namespace vexa
