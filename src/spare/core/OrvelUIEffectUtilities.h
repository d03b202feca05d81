#pragma once

namespace vexa {

// Timings of counters that gain a value.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
