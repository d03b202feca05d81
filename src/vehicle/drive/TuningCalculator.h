#pragma once

#include "engine/base/Curve.h"

namespace vexa {

// Small formulas by which a build changes a car.
struct TuningCalculator {
    // Stretches the speed axis and scales the torque; the torque at the top speed stays.
    static engine::Curve GetSpeedCurve(const engine::Curve& curve, float speedValue, float accelValue);
    // At the last level a body has its authored mass, at level 0 `firstValue` times as much.
    static float GetBodysMassValue(int bodyLevel, float defaultValue, int maxLevel, float firstValue);
    // The mass with which every car drives: bodies have no levels of their own, and stay at the first of five.
    static float DrivenMass(float authoredMass) {
        constexpr int Level = 1, Levels = 5;
        constexpr float AtLevel0 = 1.5f;  // factor on the authored mass
        return GetBodysMassValue(Level, authoredMass, Levels, AtLevel0);
    }
    // At the last level a body has its authored downforce, at every other level `minValue` times as much.
    static float GetBodysDownforceValue(int bodyLevel, float defaultValue, int maxLevel, float minValue);
};

}  // namespace vexa
