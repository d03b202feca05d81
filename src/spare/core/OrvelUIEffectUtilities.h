#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value, and "punches" meanwhile: it swells and shrinks again and again.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds: one, and a tenth for each `timeIncDivisor` that was gained.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // The number of punches: ten a second, but at most `maxLoops`. If these are fewer than 20, ten more come for each
    // second of the effect that they leave over, or ten fewer for each second that they take too long.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
