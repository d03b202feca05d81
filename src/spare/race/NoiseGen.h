#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Shaking like that of a hand: several layers of smooth noise, with calm and wild moments.
class NoiseGen {
public:
    // `octaves` is the number of layers, at least 1.
    // `persistance`: each layer's weight, as a multiple of the one before.
    // `lacunarity`: each layer's frequency, as a multiple of the one before.
    // `burstFrequency`: how often wild moments come. The higher `burstContrast`, the calmer it is between them.
    // No frequency may be 1, because the time is divided by 1 - frequency.
    static Vector2 Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                           float burstFrequency, int burstContrast, float time);
};

}  // namespace vexa
