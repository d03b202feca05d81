#pragma once

#include "engine/base/Curve.h"

namespace vexa {

// Small formulas that tell how the parts and levels of a car change the way it drives.
struct TuningCalculator {
    // `curve` tells the engine's torque at each speed. The result has its speeds multiplied by `speedValue` and its
    // torques by `accelValue`; only the torque at the top speed stays as it was.
    static engine::Curve GetSpeedCurve(const engine::Curve& curve, float speedValue, float accelValue);
    // The mass of a car's body: `defaultValue` at the last level, `firstValue` times as much at level 0, and
    // evenly between the two at the levels between.
    static float GetBodysMassValue(int bodyLevel, float defaultValue, int maxLevel, float firstValue);
    // The mass with which a car drives. The player can't raise the level of a car's body, so every body counts as one
    // of level 1 out of 5.
    static float DrivenMass(float authoredMass) {
        constexpr int Level = 1, Levels = 5;
        constexpr float AtLevel0 = 1.5f;  // factor on the authored mass
        return GetBodysMassValue(Level, authoredMass, Levels, AtLevel0);
    }
    // The downforce of a car's body: `defaultValue` at the last level, and `minValue` times as much at all levels
    // below.
    static float GetBodysDownforceValue(int bodyLevel, float defaultValue, int maxLevel, float minValue);
};

}  // namespace vexa
