#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Makes its object longer while the car boosts, and thinner: its volume stays.
class DynamicScale : public Component {
public:
    Ref<Drv_CarControllerV3> CarControl;
    float ScaleSize = 0.001f;  // share by which the object is longer in a boost at top speed: hardly seen
    float SmoothSpeed = 2;     // how quickly: after 1 / SmoothSpeed seconds a third of the change is left

    void OnFixedStep() override;

    static void Describe(auto& type) {
        type.Field("CarControl", &DynamicScale::CarControl);
        type.Field("ScaleSize", &DynamicScale::ScaleSize);
        type.Field("SmoothSpeed", &DynamicScale::SmoothSpeed);
    }
};

}  // namespace vexa
