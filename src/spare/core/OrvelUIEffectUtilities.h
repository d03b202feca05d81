#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value, and "punches" meanwhile: it swells and shrinks again and again.
struct OrvelUIEffectUtilities {
    // 1.1 to 2 seconds: one, and a tenth for each `timeIncDivisor` that was gained.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // Ten punches a second, at first no more than `maxLoops`. Fewer than 20 are then fitted to the effect's time: ten
    // more for each second that is left, ten fewer for each second too many.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
