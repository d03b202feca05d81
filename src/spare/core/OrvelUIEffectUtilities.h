#pragma once

namespace vexa {

// Timings of a counter that runs up to its new value. Meanwhile it "punches": it swells and shrinks, again and again.
struct OrvelUIEffectUtilities {
    // How long the counter runs: from 1.1 seconds for a small gain to 2 seconds for a large one. `timeIncDivisor` is
    // the gain that makes it run a tenth of a second longer.
    static float CalculateValueGainEffectTime(int valueGain, int timeIncDivisor);
    // How many times the counter punches while it runs. `effectTime` is how long it runs, and `singlePunchDuration` how
    // long a punch lasts, both in seconds.
    //
    // The first guess is ten punches for each second of `effectTime`, but at least one and at most `maxLoops`. A guess
    // of 20 or more is the result. A smaller guess is corrected, and the result may then be above `maxLoops`:
    // - When these punches would end before the counter, ten are added for each second that is left.
    // - When they would last longer than the counter, ten are taken away for each second too many.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
