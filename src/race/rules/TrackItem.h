#pragma once

#include "core/values/Gval.h"
#include "player/record/PlayerData.h"

namespace vexa {

// What something on the road is worth.
struct TrackItem {
    vexa::Currency Currency;  // what a newcomer gets

    // Each rank of the career raises the worth, as upgrades become dearer.
    vexa::Currency Worth() const {
        const int rank = PlayerData::Self ? PlayerData::Self->Progression.Rank : 0;
        const int factor = Gval::RoadCoinFactorAt(rank);
        return {Currency.Id, Currency.Amount * factor};
    }

    static void Describe(auto& type) { type.Field("Currency", &TrackItem::Currency); }
};

// Fills up the boost, too. No track has one yet.
struct TrackBoost : TrackItem {
    int BoostChucks = 0;  // chunks of the boost bar

    static void Describe(auto& type) {
        TrackItem::Describe(type);
        type.Field("BoostChucks", &TrackBoost::BoostChucks);
    }
};

}  // namespace vexa
