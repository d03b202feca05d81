#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shaking like that of a hand: several layers of smooth noise, with calm and wild moments.
class NoiseGen {
public:
    // `octaves` is the number of layers, at least 1. Each layer has `persistance` times the weight and `lacunarity`
    // times the frequency of the one before. A frequency of 0 is slow, and the nearer to 1, the quicker; none may be 1.
    static Vector2 Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                           float burstFrequency, int burstContrast, float time);
};

}  // namespace vexa
