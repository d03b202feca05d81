/*
 * Checks when a rival's car fades because it is in the camera's way, and when it comes back. One
 * rival is moved from place to place around a camera that stands still, first in the normal view
 * and then in the picture at the finish. The order of the places matters, since a rival that has
 * already faded follows another limit than one that hasn't.
 */
#include "vehicle/effects/OutOfTheWay.h"

#include <gtest/gtest.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Collider.h"

namespace vexa {

// The camera stands at the origin, and the player's car 8 metres before it.
TEST(OutOfTheWay, OnlyRivalsAtTheCameraFade) {
    World::Instance().Clear();
    Object& eye = Object::Create("Eye");
    eye.SetPosition({0, 2.8f, 0});
    eye.Add<Camera>();
    Object& player = Object::Create("Player");
    player.SetPosition({0, 0, 8});
    FollowCamera& follows = eye.Add<FollowCamera>();
    follows.AddTarget(player);
    follows.SetEnabled(false);  // it stays where it is
    Object& rival = Object::Create("Rival");
    rival.Add<BoxCollider>().Size = {1.9f, 0.6f, 4.4f};
    OutOfTheWay& fade = rival.Add<OutOfTheWay>();
    Particles& flames = Object::Create("Flames", &rival).Add<Particles>();
    // Half a second is longer than a fade takes, so the opacity has settled when it is read. The
    // flames hang on the rival and must fade with it.
    const auto opacityAt = [&](Vector3 place) {
        rival.SetPosition(place);
        World::Instance().Frame(0.5f);
        EXPECT_EQ(flames.Opacity, fade.Opacity());
        return fade.Opacity();
    };
    EXPECT_EQ(opacityAt({2.4f, 0.6f, 6.5f}), 1) << "beside the way";
    EXPECT_EQ(opacityAt({2.2f, 0.6f, 8}), 1) << "beside the player";
    EXPECT_EQ(opacityAt({0, 0.6f, 14}), 1) << "beyond the player";
    EXPECT_EQ(opacityAt({0, 1.2f, 4}), 1) << "between the camera and the player";
    EXPECT_EQ(opacityAt({2.6f, 0.6f, 1.5f}), 1) << "beside the camera";
    EXPECT_EQ(opacityAt({2, 0.6f, 4}), 1) << "beside the player's tail";
    EXPECT_EQ(opacityAt({0.3f, 0.6f, 0.4f}), 1) << "under the camera";
    EXPECT_EQ(opacityAt({0, 2.6f, 0}), 0) << "around the camera";
    EXPECT_EQ(opacityAt({0, 2.4f, 2.7f}), 0) << "right before the camera";
    EXPECT_EQ(opacityAt({2.6f, 0.6f, 1.5f}), 1) << "beside the camera again";
    // Set by hand, because opacityAt would run past the fade: 0.1 of 0.2 seconds leaves half the
    // opacity.
    rival.SetPosition({0, 2.6f, 0});
    World::Instance().Frame(0.1f);
    EXPECT_NEAR(fade.Opacity(), 0.5f, 0.01f) << "the rival takes 0.2 seconds to fade";
    EXPECT_EQ(opacityAt({0, 0.6f, 14}), 1);
    // This begins the picture at the finish, in which a rival fades when it hides the player's car. The camera itself
    // still stays where it is.
    follows.SwingRound(/*degrees=*/150, /*seconds=*/1);
    EXPECT_EQ(opacityAt({3.5f, 0.6f, 4}), 1) << "beside the finish picture's middle";
    EXPECT_EQ(opacityAt({0, 0.6f, 14}), 1) << "beyond the player in the finish picture";
    EXPECT_EQ(opacityAt({1, 0.6f, 4}), 0) << "hides the player in the finish picture";
    // The same place gave 1 above, when the rival came from full opacity. The gap between the two
    // limits keeps a rival near the edge from flickering.
    EXPECT_EQ(opacityAt({3.5f, 0.6f, 4}), 0) << "a faded rival doesn't come back near the middle";
    EXPECT_EQ(opacityAt({5.5f, 0.6f, 4}), 1) << "a faded rival comes back far from the middle";
    World::Instance().Clear();
}

}  // namespace vexa
