#pragma once

#include "core/Engine.h"
#include "engine/AudioSource.h"
#include "engine/Curve.h"

namespace vexa {

class Drv_CarControllerV3;

// Bends the engine's loop with the speed of its car, and plays the blast of a boost.
class EngineSoundController : public Component {
public:
    Curve GearBox;  // pitch by smoothed speed, in hundreds of km/h
    Ref<AudioSource> engine;
    Ref<AudioSource> NOSBlast;
    Ref<Drv_CarControllerV3> carControllerV3;
    float bonusRPM = 0;
    float bonusPitch = 1.6666666f;

    void UpdateEnginePitch();
    void PlayNOSBlast();

    void OnFrame() override { UpdateEnginePitch(); }

    static void Describe(auto& type) {
        using E = EngineSoundController;
        type.Field("GearBox", &E::GearBox);
        type.Field("engine", &E::engine);
        type.Field("NOSBlast", &E::NOSBlast);
        type.Field("carControllerV3", &E::carControllerV3);
    }

private:
    float _rpm = 0, _rpmVelocity = 0;
};

}  // namespace vexa
