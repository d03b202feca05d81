#pragma once

#include "player/record/Wallet.h"

namespace vexa {

// What something on the road is worth.
struct TrackItem {
    vexa::Currency Currency;

    static void Describe(auto& type) { type.Field("Currency", &TrackItem::Currency); }
};

struct TrackBoost : TrackItem {
    int BoostChucks = 0;

    static void Describe(auto& type) {
        TrackItem::Describe(type);
        type.Field("BoostChucks", &TrackBoost::BoostChucks);
    }
};

}  // namespace vexa
