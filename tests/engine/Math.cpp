/*
 * Checks the conventions of rotations, matrices and curves. Rotations are compared by what they do
 * to a vector, because different angles can describe the same rotation.
 */
#include "engine/base/Math.h"

#include <gtest/gtest.h>

#include "engine/base/Curve.h"

using namespace engine;

static void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_NEAR(a.X, b.X, 1e-4f);
    EXPECT_NEAR(a.Y, b.Y, 1e-4f);
    EXPECT_NEAR(a.Z, b.Z, 1e-4f);
}

TEST(Math, AxesTurnAsTheGameExpects) {
    ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3::Forward, Vector3::Right);  // heading grows to the right
    ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3::Forward, -Vector3::Up);    // pitch grows nose down
    ExpectNear(Quaternion::LookRotation({1, 0, 0}) * Vector3::Forward, Vector3::Right);
    ExpectNear(Quaternion::LookRotation({0, -1, 0}) * Vector3::Forward, -Vector3::Up);
    EXPECT_NEAR(SignedAngle(Vector3::Forward, Vector3::Right, Vector3::Up), 90, 1e-3f);
    // The short way leads through 0, so the answer is 20 and not -340.
    EXPECT_NEAR(DeltaAngle(350, 10), 20, 1e-4f);
}

TEST(Math, AnglesComeBackFromARotation) {
    for (const Vector3 angles : {Vector3{10, 20, 30}, Vector3{300, 200, 5}, Vector3{0, 0, 180}, Vector3{45, 359, 90}}) {
        const Quaternion rotation = Quaternion::Euler(angles);
        const Quaternion again = Quaternion::Euler(rotation.EulerAngles());
        ExpectNear(rotation * Vector3{1, 2, 3}, again * Vector3{1, 2, 3});
    }
    // With the nose straight up, heading and roll turn about the same axis, so the angles that
    // come back need not be 270, 40 and 0.
    const Quaternion noseUp = Quaternion::Euler(270, 40, 0);
    ExpectNear(noseUp * Vector3{1, 2, 3}, Quaternion::Euler(noseUp.EulerAngles()) * Vector3{1, 2, 3});
}

TEST(Math, AnInverseUndoesItsMatrix) {
    // The unequal scale matters: turning the rotation around alone wouldn't undo it.
    const Matrix4 m = Matrix4::Transform({1, 2, 3}, Quaternion::Euler(10, 20, 30), {2, 1, 0.5f});
    ExpectNear(m.Inverse().Point(m.Point({4, 5, 6})), {4, 5, 6});
}

TEST(Curve, IsStraightBetweenKeysAndHeldOutside) {
    const Curve curve{{0, 1}, {100, 0.5f}, {200, 0}};
    // 50 is halfway from 1 to 0.5, which gives 0.75. Times before the first key or after the last
    // get that key's value.
    const std::pair<float, float> cases[] = {{-5, 1}, {0, 1}, {50, 0.75f}, {100, 0.5f}, {150, 0.25f}, {900, 0}};
    for (const auto& [time, value] : cases) EXPECT_NEAR(curve.At(time), value, 1e-6f) << time;
    EXPECT_EQ(Curve().At(3), 0);
    Curve eased{{0, 0}, {1, 1}, {2, 0}};
    eased.Smooth = true;
    EXPECT_NEAR(eased.At(1), 1, 1e-6f);
    // Straight lines would give exactly 0.9 here.
    EXPECT_GT(eased.At(0.9f), 0.9f) << "the curve is round about its top";
}
