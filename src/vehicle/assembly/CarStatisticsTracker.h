#pragma once

#include "core/UseEngine.h"
#include "gamedata/CarValues.h"
#include "player/record/Stat.h"

namespace vexa {

class Drv_CarControllerV3;

// Counts what the player's car does: drifts, jumps and boosts, for the car and for its league.
class CarStatisticsTracker : public Component {
public:
    Ref<Drv_CarControllerV3> Drv;
    const CarValues* ActiveCar = nullptr;

    // Counts for that car, or for the one of the active build when it is null.
    void Initialize(const CarValues* car = nullptr);

    void DriftEvent(float points);
    void JumpEvent(float points, float time);
    void BoostEvent();

private:
    template <class Change>
    void Count(const Change& change);

    // Kept between events: their texts need no new memory for each jump or drift.
    CarStat _ofCar;
    LeagueStat _ofLeague;
};

}  // namespace vexa
