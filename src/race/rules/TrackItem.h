#pragma once

#include <algorithm>

#include "core/values/Gval.h"
#include "player/record/PlayerData.h"

namespace vexa {

// What something on the road is worth.
struct TrackItem {
    vexa::Currency Currency;  // to a newcomer

    // Each rank of the career raises it, as upgrades become dearer.
    vexa::Currency Worth() const {
        const int last = static_cast<int>(Gval::roadCoinsByRank.size()) - 1;
        const int rank = PlayerData::Self ? std::clamp(PlayerData::Self->Progression.Rank, 0, last) : 0;
        return {Currency.Id, Currency.Amount * Gval::roadCoinsByRank[static_cast<std::size_t>(rank)]};
    }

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
