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
        // A DistanceCheck gives way only to the first car that is too near: others[0].
        const bool givesWayToAll = check != OverlapCheckType::DistanceCheck;
        if (givesWayToAll) EXPECT_GE(Distance(kept, others[1]), LeastDistance - 0.1f);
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

TEST(KeepApart, ACarThatIsHitEndsBetweenTheSpeedsOfBoth) {
    // Up to 1 m/s more or less is right: the engine or a wall may have changed the speed, too.
    const struct {
        const char* What;
        float Before, Other;  // speeds of the car and of the one that it touches
        Vector3 After;        // the velocity that physics gives the car
        float Least, Most;    // its speed straight ahead in the end
    } cases[] = {
        {"rammed by a car that leaps forward when news of it comes", 20, 36, {0, 0, 60}, 36, 37},
        {"stopped dead by one beside it", 30, 35, {4, 0, 1}, 29, 30},
        {"running into a slower one", 40, 25, {0, 0, 25}, 25, 25},
        {"thrown into the air", 30, 30, {0, 40, 30}, 18, 19},  // 50 m/s become about 30, in the same direction
        {"pushed aside", 30, 30, {3, 0, 29.5f}, 29.5f, 29.5f},
    };
    for (const auto& c : cases) {
        const Vector3 velocity = VelocityAfterHit({0, 0, c.Before}, c.After, {c.Other});
        EXPECT_GE(velocity.Z, c.Least) << c.What;
        EXPECT_LE(velocity.Z, c.Most) << c.What;
        EXPECT_LE(Length(velocity), std::max(c.Before, c.Other) + 1) << c.What;
    }
}
