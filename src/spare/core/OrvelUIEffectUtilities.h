#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value, and "punches" meanwhile: it swells and shrinks again and again.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds: one, and a tenth for each `timeIncDivisor` that was gained.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // Ten punches a second, at first no more than `maxLoops`. If that makes fewer than 20, ten are added for each
    // second that they leave over, or taken away for each second that they last too long.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
