#include "vehicle/drive/TuningCalculator.h"

#include "engine/base/Math.h"

namespace vexa {

// Each key of the curve says which torque (Value) the engine has at a speed (Time). `speedValue` is a factor on the
// speeds, and `accelValue` a factor on the torques. The first key keeps its speed, and the last one keeps its torque. A
// single key counts as the last one.
engine::Curve TuningCalculator::GetSpeedCurve(const engine::Curve& curve, float speedValue, float accelValue) {
    engine::Curve made = curve;
    for (std::size_t i = 0; i < made.Keys.size(); ++i) {
        const bool isTopSpeed = i + 1 == made.Keys.size();
        const bool isStart = i == 0 && !isTopSpeed;
        if (!isStart) made.Keys[i].Time *= speedValue;
        if (!isTopSpeed) made.Keys[i].Value *= accelValue;
    }
    return made;
}

float TuningCalculator::GetBodysMassValue(int bodyLevel, float defaultValue, int maxLevel, float firstValue) {
    const float level = engine::Clamp01(static_cast<float>(bodyLevel) / static_cast<float>(maxLevel));
    const float factor = firstValue + (1 - firstValue) * level;  // from `firstValue` at level 0 to 1 at the last level
    return factor * defaultValue;
}

// Unlike the mass, downforce changes only with the last level.
float TuningCalculator::GetBodysDownforceValue(int bodyLevel, float defaultValue, int maxLevel, float minValue) {
    const bool atTop = maxLevel > 0 && bodyLevel >= maxLevel;
    return (atTop ? 1 : minValue) * defaultValue;
}

}  // namespace vexa
