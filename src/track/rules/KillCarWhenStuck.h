#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Has a car put back that doesn't get away.
class KillCarWhenStuck : public Component {
public:
    float MinimumSpeed = 2;  // km/h
    float TimeToKillInSeconds = 3;
    Ref<Drv_CarControllerV3> carController;
    float killTimer = 0;

    void KillCar();

    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("MinimumSpeed", &KillCarWhenStuck::MinimumSpeed);
        type.Field("TimeToKillInSeconds", &KillCarWhenStuck::TimeToKillInSeconds);
    }

private:
    Vector3 _from;  // where killTimer began
};

}  // namespace vexa
