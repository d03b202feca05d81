#include "gamedata/DailyObjectiveCatalog.h"

#include <algorithm>

#include "engine/base/Localization.h"

namespace vexa {

std::string DailyObjectiveAsset::ObjectiveDescription() const {
    return Localization::Translate("Menu/Objectives/Descriptions/" + DailyObjectiveTrackId());
}

const DailyObjectiveAsset* DailyObjectiveCatalog::GetDailyObjectiveAsset(const std::string& trackId) const {
    for (const auto* assets : {&ActiveDailyObjectiveAssets, &BonusDailyObjectiveAssets})
        for (const DailyObjectiveAsset& asset : *assets)
            if (asset.DailyObjectiveTrackId() == trackId) return &asset;
    return nullptr;
}

void DailyObjectiveCatalog::Sort() { std::ranges::sort(ActiveDailyObjectiveAssets, {}, &DailyObjectiveAsset::StatId); }

}  // namespace vexa
