#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Stretches its object a little while the car boosts. The object gets longer and thinner, but keeps its volume.
class DynamicScale : public Component {
public:
    Ref<Drv_CarControllerV3> CarControl;
    float ScaleSize = 0.001f;  // how much longer it gets in a boost at top speed, as a share of its length
    float SmoothSpeed = 2;     // how quickly it stretches: at 1 it takes some seconds, at 2 half as long

    void OnFixedStep() override;

    static void Describe(auto& type) {
        type.Field("CarControl", &DynamicScale::CarControl);
        type.Field("ScaleSize", &DynamicScale::ScaleSize);
        type.Field("SmoothSpeed", &DynamicScale::SmoothSpeed);
    }
};

}  // namespace vexa
