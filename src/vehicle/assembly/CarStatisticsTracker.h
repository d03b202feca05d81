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

    // From now on counts for `car`. When `car` is null, counts for the car of the player's active build.
    void Initialize(const CarValues* car = nullptr);

    void DriftEvent(float points);
    void JumpEvent(float points, float time);
    void BoostEvent();

private:
    template <class Change>
    void Count(const Change& change);

    // What Count tells the statistics. These are members so that the memory of their strings is used again for the next
    // drift, jump or boost.
    CarStat _carUpdate;
    LeagueStat _leagueUpdate;
};

}  // namespace vexa
