#pragma once

#include "track/Track.h"
#include "vehicle/CarBaseData.h"

namespace vexa {

// Asks for a car to be put back on the road when it has strayed too far from it.
class KillCarWhenOffRoad : public Component {
public:
    float KillDistanceFromSpline = 20;  // metres
    Ref<Drv_CarControllerV3> carController;
    Ref<Track> track;
    bool Initialized = false;
    float Timer = 0;
    float UpdateTime = 3;  // seconds between checks

    static void KillCar(CarBaseData& car, Track& track);

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("KillDistanceFromSpline", &KillCarWhenOffRoad::KillDistanceFromSpline);
        type.Field("UpdateTime", &KillCarWhenOffRoad::UpdateTime);
    }

private:
    void Check();
};

}  // namespace vexa
