#pragma once

#include "engine/base/Curve.h"

namespace vexa {

// Small formulas by which a build changes a car.
struct TuningCalculator {
    // Stretches the speed axis and scales the torque; the torque at the top speed stays.
    static engine::Curve GetSpeedCurve(const engine::Curve& curve, float speedValue, float accelValue);
    static float GetBodysMassValue(int bodyLevel, float defaultValue, int maxLevel, float firstValue);
    static float GetBodysDownforceValue(int bodyLevel, float defaultValue, int maxLevel, float minValue);
};

}  // namespace vexa
