#include "multiplayer/KeepApart.h"

#include <gtest/gtest.h>

using namespace vexa;

TEST(KeepApart, NeverPutsACarIntoAnother) {
    const std::vector<Vector3> others = {{1, 0, 0}, {-1, 0, 0.5f}};
    const Vector3 from{0, 0, 8}, between{0.2f, 0.3f, 1}, free{0, 0, 5};
    EXPECT_EQ(KeepApart(OverlapCheckType::None, from, between, others), between);
    for (const auto check : {OverlapCheckType::DistanceCheck, OverlapCheckType::Overlap, OverlapCheckType::Cast}) {
        const Vector3 kept = KeepApart(check, from, between, others);
        EXPECT_GE(Distance(kept, others[0]), LeastDistance - 0.1f);
        if (check != OverlapCheckType::DistanceCheck) EXPECT_GE(Distance(kept, others[1]), LeastDistance - 0.1f);
        EXPECT_EQ(kept.Y, between.Y);
        EXPECT_EQ(KeepApart(check, from, free, others), free);
    }
}

TEST(KeepApart, OnlyACastSeesWhatLiesOnTheWay) {
    const std::vector<Vector3> others = {{0, 0, 0}};
    const Vector3 from{0, 0, -6}, target{0, 0, 6};
    EXPECT_EQ(KeepApart(OverlapCheckType::Overlap, from, target, others), target);
    EXPECT_NEAR(KeepApart(OverlapCheckType::Cast, from, target, others).Z, -LeastDistance, 1e-3f);
    // Touching cars come apart again.
    EXPECT_EQ(KeepApart(OverlapCheckType::Cast, {0, 0, -1}, {0, 0, -6}, others), Vector3(0, 0, -6));
}
