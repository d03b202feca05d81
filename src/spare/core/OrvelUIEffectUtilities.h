#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value. Meanwhile it "punches": it swells and shrinks, again and again.
struct OrvelUIEffectUtilities {
    // How long the counter runs: 1.1 to 2 seconds. Each `timeIncDivisor` in the gain adds a tenth of a second.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // How often the counter punches while it runs: ten times a second, but at most `maxLoops` times. If that makes
    // fewer than 20, the number is then corrected: ten more for each second that the punches would end before the
    // counter, and ten fewer for each second that they would end after it.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
