#include "spare/race/NoiseGen.h"

#include <cmath>

#include "track/land/Ground.h"

namespace vexa {

Vector2 NoiseGen::Shake2D(float amplitude, float frequency, int octaves, float persistance, float lacunarity,
                          float burstFrequency, int burstContrast, float time) {
    // A frequency sets how fast the noise changes: the nearer it is to 1, from below or above, the faster.
    const float beat = time / (1 - burstFrequency);
    const float burst = std::pow(Clamp01((Noise(beat, beat) + 1) / 2), static_cast<float>(burstContrast));
    Vector2 sum;
    float total = 0, weight = 1, layerFrequency = frequency;
    for (int layer = 0; layer < octaves; ++layer) {
        // At the same frequency, a layer of noise changes ten times slower than the bursts.
        constexpr float SlowerThanBursts = 10;
        const float moment = time / (1 - layerFrequency) / SlowerThanBursts;
        sum = sum + Vector2{Noise(moment, 0.5f), Noise(0.5f, moment)} * weight;
        total += weight;
        weight *= persistance;
        layerFrequency *= lacunarity;
    }
    return sum * (burst * amplitude / total);
}

}  // namespace vexa
