#include "race/display/RacePositionsContainer.h"

#include <algorithm>

namespace vexa {

static RegisterComponent<RacePositionsContainer> registered("RacePositionsContainer");

void RacePositionsContainer::Initialize(const std::vector<PositionData>& entries) {
    PositionItems.resize(entries.size());
    const std::size_t shown = std::min<std::size_t>(entries.size(), MaxShownPositions);
    for (std::size_t i = 0; i < shown; ++i) {
        auto& item = *Instantiate(PrefabPositionItem, &Owner())->Get<UIRacePositionItem>();
        PositionItems[i] = &item;
        const int place = static_cast<int>(i) + 1;
        if (i < PositionColors.size())
            item.Initialize(place, PositionColors[i]);
        else
            item.Initialize(place);
    }
}

void RacePositionsContainer::UpdatePosition(int place, const PositionData& entry) {
    if (place < 1 || place > MaxShownPositions || place > static_cast<int>(PositionItems.size())) return;
    UIRacePositionItem& item = *PositionItems[static_cast<std::size_t>(place) - 1];
    item.AdditionalInfoText ? item.UpdateHotLap(entry) : item.UpdateItem(entry);
}

}  // namespace vexa
