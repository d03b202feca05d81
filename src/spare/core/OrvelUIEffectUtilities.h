#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value. Meanwhile it "punches": it swells and shrinks, again and again.
struct OrvelUIEffectUtilities {
    // How long the counter runs: 1.1 to 2 seconds. Each `timeIncDivisor` in the gain adds a tenth of a second.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // How often the counter punches while it runs: loops = 10 * effectTime, from 1 to `maxLoops`.
    // Below 20, this is added to it: 10 * (effectTime - loops * singlePunchDuration).
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
