#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shaking like that of a hand: several layers of smooth noise, with calm and wild moments.
class NoiseGen {
public:
    // `octaves` is the number of layers, at least 1. Each layer has `persistance` times the weight and `lacunarity`
    // times the frequency of the one before. These are no true frequencies: time is divided by 1 - frequency, so
    // neither `burstFrequency` nor that of any layer may be 1. The higher `burstContrast`, the calmer it is between the
    // wild moments.
    static Vector2 Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                           float burstFrequency, int burstContrast, float time);
};

}  // namespace vexa
