#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value. Meanwhile it "punches": it swells and shrinks, again and again.
struct OrvelUIEffectUtilities {
    // How long the counter runs: 1 second, and a tenth of a second more for each time that `timeIncDivisor` goes into
    // `valueGain`. The result lies between 1.1 and 2 seconds.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // How many times the counter punches while it runs. It begins with ten punches for each second of `effectTime`, but
    // at least one and at most `maxLoops`. If that makes fewer than 20 punches, ten are added for each second of
    // `effectTime` that the punches leave free, or taken away for each second that they last too long.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
