#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value, and "punches" meanwhile: it swells and shrinks again and again.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds: one, and a tenth for each `timeIncDivisor` that was gained.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // The number of punches: n = 10 * effectTime, between 1 and `maxLoops`; when n is below 20, it is
    // n + 10 * (effectTime - n * singlePunchDuration).
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
