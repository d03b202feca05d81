#pragma once

#include "core/UseEngine.h"

namespace vexa {

class CarBaseData;
class Drv_CarControllerV3;
class Track;

// Sees to it that a car is put back on the road when it has strayed too far, or got behind the fence.
class KillCarWhenOffRoad : public Component {
public:
    float KillDistanceFromSpline = 20;  // metres from the road's middle
    Ref<Drv_CarControllerV3> carController;
    Ref<Track> track;
    bool Initialized = false;  // once the track is found; nothing is checked before
    float Timer = 0;           // seconds since the last check
    float UpdateTime = 3;      // seconds between two checks

    // Tells the race, which puts the car back onto the road.
    static void KillCar(CarBaseData& car, Track& track);

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("KillDistanceFromSpline", &KillCarWhenOffRoad::KillDistanceFromSpline);
        type.Field("UpdateTime", &KillCarWhenOffRoad::UpdateTime);
    }

private:
    void KillIfOffRoad();
};

}  // namespace vexa
