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
    // The function starts with ten punches for each second of `effectTime`, but at least one and at most `maxLoops`. If
    // these are 20 or more, it returns their number.
    //
    // If they are fewer, it compares how long they last with `effectTime`. For each second that they are too short, it
    // adds ten punches, even beyond `maxLoops`. For each second that they are too long, it takes ten away.
    static int CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration, int maxLoops);
};

}  // namespace vexa
