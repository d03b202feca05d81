#include "race/display/RacePositionsContainer.h"

#include "engine/scene/Make.h"

#include <algorithm>
#include <utility>

namespace vexa {

static RegisterComponent<RacePositionsContainer> registered("RacePositionsContainer");

void RacePositionsContainer::Initialize(const std::vector<PositionData>& entries) {
    PositionItems.resize(std::min<std::size_t>(entries.size(), MaxShownPositions));
    for (std::size_t i = 0; i < PositionItems.size(); ++i) {
        auto& item = Make<UIRacePositionItem>(PrefabPositionItem, &Owner());
        PositionItems[i] = &item;
        ShowNumber(item, static_cast<int>(i) + 1);
    }
    _entries.assign(entries.size(), nullptr);
}

void RacePositionsContainer::ShowNumber(UIRacePositionItem& item, int place) const {
    const auto index = static_cast<std::size_t>(std::min(place, MaxShownPositions)) - 1;
    if (index < PositionColors.size())
        item.Initialize(place, PositionColors[index]);
    else
        item.Initialize(place);
}

void RacePositionsContainer::UpdatePosition(int place, const PositionData& entry) {
    const auto index = static_cast<std::size_t>(place) - 1;
    if (place < 1 || index >= _entries.size()) return;
    _entries[index] = &entry;
    if (entry.IsLocal) _own = index;
    _isChanged = true;
}

void RacePositionsContainer::OnLateFrame() {
    if (std::exchange(_isChanged, false)) ShowEntries();
}

// The gap to a car ahead: how long ago it was where the player is now. If it has overtaken another car since, the other
// was there earlier. Then the other's longer gap counts for both, so that gaps never shrink towards the front.
float RacePositionsContainer::GapTo(std::size_t index) const {
    const PassTimes& own = _entries[_own]->Passed;
    if (index > _own) return _entries[index]->Passed.SecondsBehind(own);
    float gap = 0;
    for (; index < _own; ++index)
        if (_entries[index]) gap = std::max(gap, own.SecondsBehind(_entries[index]->Passed));
    return gap;
}

void RacePositionsContainer::ShowEntries() {
    const std::size_t rows = PositionItems.size();
    const std::size_t skipped = std::max(_own + 1, rows) - rows;
    const bool haveNumbersChanged = std::exchange(_skipped, skipped) != skipped;
    for (std::size_t row = 0; row < rows; ++row) {
        // Behind the fourth place, the player has the last two rows for the car before him and for himself.
        const bool isOneOfLastTwo = row + 2 >= rows;
        const std::size_t index = isOneOfLastTwo ? row + skipped : row;
        UIRacePositionItem& item = *PositionItems[row];
        if (haveNumbersChanged) ShowNumber(item, static_cast<int>(index) + 1);
        if (!_entries[index]) continue;
        const bool isOfHotLaps = item.AdditionalInfoText;
        if (isOfHotLaps) {
            item.UpdateHotLap(*_entries[index]);
        } else {
            item.Owner().SetActive(!_entries[index]->IsOut());
            item.UpdateItem(*_entries[index]);
        }
        if (_entries[_own]) item.UpdateGap(*_entries[_own], GapTo(index));
    }
}

}  // namespace vexa
