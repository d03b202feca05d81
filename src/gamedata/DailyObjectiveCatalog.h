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
    std::string SubStatId;  // the counter, when StatId names a league statistic
    float UnlockRequirement = 0;
    std::vector<RewardDataDTO> Rewards;
    vexa::RedirectToState RedirectToState = vexa::RedirectToState::None;

    // The objective's id everywhere.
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
    std::vector<DailyObjectiveAsset> ActiveDailyObjectiveAssets;  // every day
    std::vector<DailyObjectiveAsset> BonusDailyObjectiveAssets;   // once; each names a completable statistic

    // By track id, the daily ones first; null when there is none.
    const DailyObjectiveAsset* GetDailyObjectiveAsset(const std::string& trackId) const;
    void Sort();

    static void Describe(auto& type) {
        type.Field("ActiveDailyObjectiveAssets", &DailyObjectiveCatalog::ActiveDailyObjectiveAssets);
        type.Field("BonusDailyObjectiveAssets", &DailyObjectiveCatalog::BonusDailyObjectiveAssets);
    }
};

}  // namespace vexa
