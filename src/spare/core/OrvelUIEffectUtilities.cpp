#include "spare/core/OrvelUIEffectUtilities.h"

#include <algorithm>

namespace vexa {

// In seconds.
float OrvelUIEffectUtilities::CalculateValueGainEffectTime(int valueGain, int timeIncDivisor) {
    return 1 + 0.1f * static_cast<float>(std::clamp(valueGain / timeIncDivisor, 1, 10));
}

int OrvelUIEffectUtilities::CalculateValueGainPunchEffectLoops(float effectTime, float singlePunchDuration,
                                                               int maxLoops) {
    // The first guess is ten punches a second. Only a small guess is corrected.
    const int guess = static_cast<int>(std::clamp(effectTime * 10, 1.0f, static_cast<float>(std::max(maxLoops, 1))));
    constexpr int LargeGuess = 20;
    if (guess >= LargeGuess) return guess;
    // If the punches end before the effect, ten are added for each second that is left. If they last longer than the
    // effect, `secondsLeft` is below 0, and ten are taken away for each second.
    const float secondsLeft = effectTime - static_cast<float>(guess) * singlePunchDuration;
    return guess + static_cast<int>(secondsLeft * 10);
}

}  // namespace vexa
