#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shaking like that of a hand: several layers of smooth noise, with calm and wild moments.
class NoiseGen {
public:
    // `octaves` is the number of layers, at least 1. Each layer has `persistance` times the weight and `lacunarity`
    // times the frequency of the one before. Noise of the frequency f runs 1 / (1 - f) times as fast as noise of the
    // frequency 0. So `burstFrequency` may not be 1, nor may the frequency of any layer. The higher `burstContrast`,
    // the calmer it is between the wild moments.
    static Vector2 Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                           float burstFrequency, int burstContrast, float time);
};

}  // namespace vexa
