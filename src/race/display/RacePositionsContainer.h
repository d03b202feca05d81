#pragma once

#include "race/display/UIRacePositionItem.h"

namespace vexa {

// The list of the first four cars in the race. When the player is farther behind, the last two rows instead show the
// car ahead of him and himself.
class RacePositionsContainer : public Component {
public:
    static constexpr int MaxShownPositions = 4;

    std::vector<Ref<UIRacePositionItem>> PositionItems;
    std::string PrefabPositionItem;
    std::vector<Color> PositionColors;  // of places 1, 2, ...

    // Makes the rows, which stay empty until `UpdatePosition` fills them. `entries` has one entry for each car in the
    // race; only their number is used here.
    void Initialize(const std::vector<PositionData>& entries);
    // `place` is from 1. The list changes at the end of the frame, when all cars have told their places.
    void UpdatePosition(int place, const PositionData& entry);

    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("PrefabPositionItem", &RacePositionsContainer::PrefabPositionItem);
        type.Field("PositionColors", &RacePositionsContainer::PositionColors);
    }

private:
    void ShowNumber(UIRacePositionItem& item, int place) const;
    void ShowEntries();
    // The seconds between the player and the car with that index in `_entries`.
    float GapTo(std::size_t index) const;

    std::vector<const PositionData*> _entries;  // by place; null until UpdatePosition names a car for the place
    std::size_t _own = 0;                       // the player's index
    std::size_t _skipped = 0;                   // places left out above the last two rows
    bool _isChanged = false;
};

}  // namespace vexa
