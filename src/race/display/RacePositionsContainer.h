#pragma once

#include "race/display/UIRacePositionItem.h"

namespace vexa {

// The first four of the race, as it stands.
class RacePositionsContainer : public Component {
public:
    static constexpr int MaxShownPositions = 4;

    std::vector<Ref<UIRacePositionItem>> PositionItems;
    std::string PrefabPositionItem;
    std::vector<Color> PositionColors;  // of places 1, 2, ...

    void Initialize(const std::vector<PositionData>& entries);
    void UpdatePosition(int place, const PositionData& entry);

    static void Describe(auto& type) {
        type.Field("PrefabPositionItem", &RacePositionsContainer::PrefabPositionItem);
        type.Field("PositionColors", &RacePositionsContainer::PositionColors);
    }
};

}  // namespace vexa
