#pragma once

#include "backend/Rewards.h"

namespace vexa {

// Where an objective is played.
enum class RedirectToState { None, LeagueSelect, Shop, Garage, RaceView, RacePreview, EventSelect, Settings, TeamView };
inline constexpr std::string_view RedirectToStateNames[] = {
    "None", "LeagueSelect", "Shop", "Garage", "RaceView", "RacePreview", "EventSelect", "Settings", "TeamView"};
constexpr std::span<const std::string_view> NamesOf(RedirectToState) { return RedirectToStateNames; }

struct DailyObjectiveAsset {
    std::string StatId;
    std::string SubStatId;        // the field of that statistic that counts; empty when the statistic itself counts
    float UnlockRequirement = 0;  // the progress that completes the objective
    std::vector<RewardDataDTO> Rewards;
    vexa::RedirectToState RedirectToState = vexa::RedirectToState::None;

    // The id by which the rest of the game knows the objective.
    const std::string& DailyObjectiveTrackId() const { return SubStatId.empty() ? StatId : SubStatId; }
    std::string ObjectiveDescription() const;

    static void Describe(auto& type) {
        type.Field("StatId", &DailyObjectiveAsset::StatId);
        type.Field("SubStatId", &DailyObjectiveAsset::SubStatId);
        type.Field("UnlockRequirement", &DailyObjectiveAsset::UnlockRequirement);
        type.Field("Rewards", &DailyObjectiveAsset::Rewards);
        type.Field("RedirectToState", &DailyObjectiveAsset::RedirectToState);
    }
};

struct DailyObjectiveCatalog {
    // Lists of objectives that take turns: each day brings one objective from each list. No list is empty.
    std::vector<std::vector<DailyObjectiveAsset>> TakingTurns;
    // Objectives that come every day.
    std::vector<DailyObjectiveAsset> ActiveDailyObjectiveAssets;
    // Objectives that come every day until the player has completed them once. The StatId of each names a
    // CompletableStat, which remembers that.
    std::vector<DailyObjectiveAsset> BonusDailyObjectiveAssets;

    // The objectives of the day that ends at `midnight`, without the bonus ones.
    std::vector<const DailyObjectiveAsset*> OfDayUntil(std::int64_t midnight) const;
    // The objective with that DailyObjectiveTrackId: one of the day that ends at `midnight`, or else a bonus one. Null
    // when there is none.
    const DailyObjectiveAsset* GetDailyObjectiveAsset(const std::string& trackId, std::int64_t midnight) const;
    // Sorts ActiveDailyObjectiveAssets by StatId. Nothing calls it yet.
    void Sort();

    static void Describe(auto& type) {
        type.Field("TakingTurns", &DailyObjectiveCatalog::TakingTurns);
        type.Field("ActiveDailyObjectiveAssets", &DailyObjectiveCatalog::ActiveDailyObjectiveAssets);
        type.Field("BonusDailyObjectiveAssets", &DailyObjectiveCatalog::BonusDailyObjectiveAssets);
    }
};

}  // namespace vexa
