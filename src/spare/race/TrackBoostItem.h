#pragma once

#include "race/rules/TrackCoinItem.h"

namespace vexa {

// Chunks of boost that lie on the road. Cars drive through them: nothing picks them up yet.
class TrackBoostItem : public TrackCollectableItem {
public:
    TrackBoost Item;

    static void Describe(auto& type) {
        TrackCollectableItem::Describe(type);
        type.Field("Item", &TrackBoostItem::Item);
    }
};

}  // namespace vexa
