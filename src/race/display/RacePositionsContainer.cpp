#include "race/display/RacePositionsContainer.h"

#include <algorithm>

#include "engine/scene/Make.h"

namespace vexa {

static RegisterComponent<RacePositionsContainer> registered("RacePositionsContainer");

// There are four rows, for the first four places. When the player is farther back, the last two rows show the car ahead
// of him and himself. The places between them and the rows above are skipped.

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
    if (!_isChanged) return;
    _isChanged = false;
    ShowEntries();
}

void RacePositionsContainer::ShowEntries() {
    const std::size_t rows = PositionItems.size(), playersPlace = _own + 1;
    const std::size_t skipped = playersPlace > rows ? playersPlace - rows : 0;
    const bool haveNumbersChanged = skipped != _skipped;
    _skipped = skipped;
    for (std::size_t row = 0; row < rows; ++row) {
        const bool isOneOfLastTwo = row + 2 >= rows;
        const std::size_t index = isOneOfLastTwo ? row + skipped : row;
        UIRacePositionItem& item = *PositionItems[row];
        if (haveNumbersChanged) ShowNumber(item, static_cast<int>(index) + 1);
        if (!_entries[index]) continue;
        const bool isOfHotLaps = item.AdditionalInfoText;  // only rows of hot laps have this text
        if (isOfHotLaps) {
            item.UpdateHotLap(*_entries[index]);
        } else {
            item.Owner().SetActive(!_entries[index]->IsOut());
            item.UpdateItem(*_entries[index]);
        }
        if (_entries[_own]) item.UpdateGap(*_entries[_own], GapTo(index));
    }
}

// The gap to a car ahead is the time since that car drove past the spot where the player is now. When car A has
// overtaken car B beyond that spot, A passed the spot after B. So A would show a smaller gap than B, although A is
// farther ahead. To prevent this, each car shows at least the gap of every car between itself and the player.
float RacePositionsContainer::GapTo(std::size_t index) const {
    const PassTimes& own = _entries[_own]->Passed;
    const bool isBehindPlayer = index > _own;
    if (isBehindPlayer) return _entries[index]->Passed.SecondsBehind(own);
    float largest = 0;
    for (std::size_t ahead = index; ahead < _own; ++ahead)
        if (_entries[ahead]) largest = std::max(largest, own.SecondsBehind(_entries[ahead]->Passed));
    return largest;
}

}  // namespace vexa
