#pragma once

#include "race/rules/TrackCoinItem.h"

namespace vexa {

// Can't be picked up yet.
class TrackBoostItem : public TrackCollectableItem {
public:
    TrackBoost Item;

    static void Describe(auto& type) {
        TrackCollectableItem::Describe(type);
        type.Field("Item", &TrackBoostItem::Item);
    }
};

}  // namespace vexa
