#pragma once

#include "core/UseEngine.h"

namespace vexa {

class Drv_CarControllerV3;

// Stretches its object while the car boosts; the volume stays.
class DynamicScale : public Component {
public:
    Ref<Drv_CarControllerV3> CarControl;
    float ScaleSize = 0.001f;
    float SmoothSpeed = 2;

    void OnFixedStep() override;

    static void Describe(auto& type) {
        type.Field("CarControl", &DynamicScale::CarControl);
        type.Field("ScaleSize", &DynamicScale::ScaleSize);
        type.Field("SmoothSpeed", &DynamicScale::SmoothSpeed);
    }
};

}  // namespace vexa
