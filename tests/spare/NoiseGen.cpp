/*
 * Samples a two-dimensional shake over a minute and checks that it moves, stays within its
 * amplitude on each axis and makes no jumps.
 */
#include "spare/race/NoiseGen.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

TEST(NoiseGen, ShakesSmoothlyWithinItsAmplitude) {
    constexpr float amplitude = 2;
    const auto at = [](float time) {
        return NoiseGen::Shake2D(amplitude, /*frequency=*/0.9f, /*octaves=*/3, /*persistance=*/0.5f,
                                 /*lacunarity=*/0.7f, /*burstFrequency=*/0.5f, /*burstContrast=*/1, time);
    };
    float widest = 0;
    float longestStep = 0;  // within a hundredth of a second
    Vector2 before = at(0);
    for (float time = 0; time < 60; time += 0.01f) {
        const Vector2 now = at(time);
        widest = std::max({widest, std::abs(now.X), std::abs(now.Y)});
        longestStep = std::max(longestStep, std::hypot(now.X - before.X, now.Y - before.Y));
        before = now;
    }
    // Rules out noise that is flat or nearly so, which would pass both upper limits below.
    EXPECT_GT(widest, 0.2f);
    EXPECT_LE(widest, amplitude);
    EXPECT_LT(longestStep, 0.1f);
}

}  // namespace
}  // namespace vexa
