#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shaking like that of a hand: several layers of smooth noise, with calm and wild moments.
class NoiseGen {
public:
    // `octaves` is at least 1; each layer weighs `persistance` times the one before, at `lacunarity` times its
    // frequency. No frequency may be 1.
    static Vector2 Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                           float burstFrequency, int burstContrast, float time);
};

}  // namespace vexa
