#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value, and "punches" meanwhile: it swells and shrinks again and again.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds: one, and a tenth for each `timeIncDivisor` that was gained.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // About ten punches a second. Above `maxLoops` only as many as the time allows.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
