#pragma once

#include "core/UseEngine.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

class UILootBoxItem;

// The crates of the race page. The points that they have gained since the player last looked fly into them.
class LootBoxPanel : public Component {
public:
    Ref<Object> PointsFrom;  // the tank that the points come out of

    void RefreshAllSlots();
    // Lets new points fly into the silver or the gold crate, when it has more than the panel shows.
    void StartLootBoxPointsGainAnim(LootBoxType boxType);
    bool IsCounting() const { return _gain.IsRunning(); }

    static void Describe(auto& type) { type.Field("PointsFrom", &LootBoxPanel::PointsFrom); }

private:
    UILootBoxItem* Slot(LootBoxType boxType);
    Routine AnimateGainedLootBoxPoints(LootBoxType boxType, int from, int to);

    RoutineHandle _gain;  // the animation that began last, and so ends last
};

}  // namespace vexa
