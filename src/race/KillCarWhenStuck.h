#pragma once

#include "track/Track.h"
#include "vehicle/CarBaseData.h"

namespace vexa {

// Asks for a car to be put back on the road when it hasn't moved for a while.
class KillCarWhenStuck : public Component {
public:
    float MinimumSpeed = 2;  // km/h
    float TimeToKillInSeconds = 3;
    Ref<Drv_CarControllerV3> carController;
    float killTimer = 0;

    void Reset() { killTimer = 0; }
    void KillCar();

    void OnCreated() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("MinimumSpeed", &KillCarWhenStuck::MinimumSpeed);
        type.Field("TimeToKillInSeconds", &KillCarWhenStuck::TimeToKillInSeconds);
    }
};

}  // namespace vexa
