#include "spare/race/NoiseGen.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

TEST(NoiseGen, ShakesSmoothlyWithinItsAmplitude) {
    const auto at = [](float time) { return NoiseGen::Shake2D(2, 0.9f, 3, 0.5f, 0.7f, 0.5f, 1, time); };
    float widest = 0, fastest = 0;
    Vector2 before = at(0);
    for (float time = 0; time < 60; time += 0.01f) {
        const Vector2 now = at(time);
        widest = std::max({widest, std::abs(now.X), std::abs(now.Y)});
        fastest = std::max(fastest, std::hypot(now.X - before.X, now.Y - before.Y));
        before = now;
    }
    EXPECT_GT(widest, 0.2f);
    EXPECT_LE(widest, 2);
    EXPECT_LT(fastest, 0.1f);
}

}  // namespace
}  // namespace vexa
