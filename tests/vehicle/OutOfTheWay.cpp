#include "vehicle/effects/OutOfTheWay.h"

#include <gtest/gtest.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Collider.h"

namespace vexa {

// The camera stands at the origin, and the player's car 8 metres before it.
TEST(OutOfTheWay, OnlyRivalsThatHideThePlayersCarAreGone) {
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
    const auto opacityAt = [&](Vector3 place) {
        rival.SetPosition(place);
        World::Instance().Frame(0.5f);
        EXPECT_EQ(flames.Opacity, fade.Opacity());
        return fade.Opacity();
    };
    EXPECT_EQ(opacityAt({2.4f, 0.6f, 6.5f}), 1) << "beside the way";
    EXPECT_EQ(opacityAt({2.2f, 0.6f, 8}), 1) << "beside the player";
    EXPECT_EQ(opacityAt({0, 0.6f, 14}), 1) << "before the player";
    EXPECT_EQ(opacityAt({0, 1.2f, 4}), 0) << "in the way";
    EXPECT_EQ(opacityAt({2.6f, 0.6f, 1.5f}), 0) << "beside the camera, in a corner of the picture";
    EXPECT_EQ(opacityAt({3, 0.6f, 4}), 0) << "behind the player, in a corner of the picture";
    EXPECT_EQ(opacityAt({3, 0.6f, 5.6f}), 1) << "beside the player's tail";
    EXPECT_EQ(opacityAt({0.3f, 0.6f, 1}), 0) << "under the camera, as wide as the picture";
    EXPECT_EQ(opacityAt({0, 2.6f, 0}), 0) << "around the camera";
    World::Instance().Clear();
}

}  // namespace vexa
