/*
 * Chooses the objectives of a day and finds one of them by its track id. The choice is computed
 * from the day's closing midnight alone and nothing is stored, so the same midnight gives the same
 * objectives while the catalog is unchanged. Results are pointers into the catalog's own lists.
 */
#include "gamedata/DailyObjectiveCatalog.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"

namespace vexa {

std::string DailyObjectiveAsset::ObjectiveDescription() const {
    return Localization::Translate("Menu/Objectives/Descriptions/" + DailyObjectiveTrackId(),
                                   ToMoneyFormat(UnlockRequirement));  // as in "1,200"
}

std::vector<const DailyObjectiveAsset*> DailyObjectiveCatalog::OfDayUntil(std::int64_t midnight) const {
    std::vector<const DailyObjectiveAsset*> assets;
    const auto day = static_cast<std::size_t>(midnight / TimeUtils::DAY_AS_SECONDS);
    // With three entries in a list, day 20000 takes index 2 and day 20001 starts again at 0. An
    // empty list would mean a division by zero.
    for (const std::vector<DailyObjectiveAsset>& list : TakingTurns) assets.push_back(&list[day % list.size()]);
    for (const DailyObjectiveAsset& asset : ActiveDailyObjectiveAssets) assets.push_back(&asset);
    return assets;
}

// A "track id" names an objective, not a race track.
const DailyObjectiveAsset* DailyObjectiveCatalog::GetDailyObjectiveAsset(const std::string& trackId,
                                                                         std::int64_t midnight) const {
    // The day's objectives come first, so they win over a bonus one with the same id.
    for (const DailyObjectiveAsset* asset : OfDayUntil(midnight))
        if (asset->DailyObjectiveTrackId() == trackId) return asset;
    const auto bonus =
        std::ranges::find(BonusDailyObjectiveAssets, trackId, &DailyObjectiveAsset::DailyObjectiveTrackId);
    return bonus == BonusDailyObjectiveAssets.end() ? nullptr : &*bonus;
}

// Moves the assets within their vector, so pointers that OfDayUntil returned earlier may then show
// other objectives.
void DailyObjectiveCatalog::Sort() { std::ranges::sort(ActiveDailyObjectiveAssets, {}, &DailyObjectiveAsset::StatId); }

}  // namespace vexa
