/*
 * Checks the cameras that follow a car, the car shown for preview, its shadow and the colliders on
 * its rims. The tests that need a working car let TestDrive build one on a plain from the values
 * loaded by the fixture, while the others use bare objects. Time passes in steps of World's Frame
 * or TestDrive's Step, and the results are compared within tolerances because the motion is
 * smoothed or simulated.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "spare/vehicle/CarCam.h"
#include "spare/vehicle/CarShadow.h"
#include "spare/vehicle/PreviewCar.h"
#include "spare/vehicle/RimCollider.h"
#include "spare/vehicle/SimpleCameraFollow.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {
namespace {

struct SpareVehicle : testing::Test {
    CarValues Values = FromJson<CarValues>(Files::ReadJson(Files::Content() / "cars/marlowe.json"));
    SpareVehicle() { Values.File = "marlowe"; }
    ~SpareVehicle() override { World::Instance().Clear(); }
};

TEST_F(SpareVehicle, ACameraLooksWhereTheCarGoes) {
    auto& camera = Object::Create("Camera").Add<Camera>();
    Object& car = Object::Create("Car");
    auto& body = car.Add<Body>();
    car.Add<BoxCollider>();
    body.UseGravity = false;
    Object& rig = Object::Create("Rig", &car);
    camera.Owner().SetParent(&rig);
    auto& cam = rig.Add<CarCam>();
    cam.cameraPositions = {{.name = "behind", .yOffset = 2, .zOffset = -6}};
    // Adding CarCam is what takes the rig off its parent; nothing else here does.
    EXPECT_EQ(rig.Parent(), nullptr) << "the rig has left the car, so it can turn by itself";
    const auto run = [&](Vector3 velocity) {
        for (int i = 0; i < 100; ++i) {
            // The speed is set again before every frame, so the physics can't change it for long.
            // The 100 frames make two seconds, enough for the rig to finish turning.
            body.SetVelocity(velocity);
            World::Instance().Frame(0.02f);
        }
        return rig.Forward();
    };
    EXPECT_NEAR(run({10, 0, 0}).X, 1, 0.01f) << "the car slides to its side";
    EXPECT_LT(Distance(rig.Position(), car.Position()), 0.5f);
    EXPECT_EQ(camera.Owner().LocalPosition(), (Vector3{0, 2, -6}));
    EXPECT_NEAR(run({0.1f, 0, 0}).Z, 1, 0.01f) << "the car hardly moves, so the camera looks where the car points";

    const Mesh marker = CarCam::camMesh();  // a pyramid
    EXPECT_EQ(marker.Vertices.size(), 5u);
    // Four sides and a base of two triangles make six triangles, thus 18 indices.
    EXPECT_EQ(marker.Indices.size(), 18u);
}

TEST_F(SpareVehicle, ARigComesSoftlyAfterTheCar) {
    TestDrive drive(Values, TestDrive::Place::Plain);
    drive.Start({});
    Object& rig = Object::Create("Rig");
    auto& follow = Object::Create("Camera", &rig).Add<SimpleCameraFollow>();
    // Puts the rig 20 metres back at once, without any smoothing, so that the first frame starts
    // from a known place.
    SimpleCameraFollow::InstantPosition(rig, {0, 0, -20});
    follow.Init(drive.Car().Owner());
    World::Instance().Frame(0.02f);
    const float first = rig.Position().Z;
    EXPECT_GT(first, -20);
    // The first frame moves the rig by less than a metre, so it doesn't jump. The 150 frames
    // below, three seconds, let it catch up.
    EXPECT_LT(first, -19);
    for (int i = 0; i < 150; ++i) World::Instance().Frame(0.02f);
    EXPECT_LT(Distance(rig.Position(), drive.Car().Owner().Position()), 0.5f);
}

TEST_F(SpareVehicle, ACarToLookAtChangesItsModelAndFadesIn) {
    TestDrive drive(Values, TestDrive::Place::Plain);
    drive.Start({});
    Object& car = drive.Car().Owner();
    const auto& driven = *car.Get<CarValueControl>();
    auto& preview = car.Add<PreviewCar>();
    preview.inspCarController = &drive.Car();
    preview.inspWheelsParent = driven.inspWheelsParent;
    for (int i = 0; i < 2; ++i) {  // the second model replaces the first
        EXPECT_TRUE(preview.SetPreviewCar(Values));
        World::Instance().Frame(0.02f);
    }
    ASSERT_TRUE(preview.InstantiatedCarChassis);
    // Four wheels after two models: the first model's wheels were removed and not added to.
    EXPECT_EQ(preview.inspWheelsParent->Children().size(), 4u);
    // A reference, so the last check reads the value as it is after the frames and not a copy from
    // before the fade. It relies on this model staying in place.
    const float& opacity = preview.InstantiatedCarChassis->GetInChildren<MeshRenderer>()->Opacity;
    EXPECT_LT(opacity, 0.1f);
    for (int i = 0; i < 30; ++i) World::Instance().Frame(0.02f);
    EXPECT_EQ(opacity, 1);
}

TEST_F(SpareVehicle, AShadowKnowsItsCar) {
    Object& car = Object::Create("Car");
    CarShadow shadow;
    shadow.SetCarShadow(car);
    EXPECT_EQ(shadow.target, &car);
}

TEST_F(SpareVehicle, RimsMoveWithTheirWheelsAndDontSlowTheCarDown) {
    // Builds a new car for each call and drives it straight at full gas for 100 steps, so the two
    // distances differ by the rims alone.
    const auto distanceDriven = [&](bool hasRims) {
        TestDrive drive(Values, TestDrive::Place::Plain);
        drive.Start({});
        std::vector<WheelController*> wheels = drive.Car().Owner().GetAllInChildren<WheelController>();
        for (WheelController* wheel : wheels)
            if (hasRims) wheel->Owner().Add<RimCollider>();
        for (int i = 0; i < 100; ++i) drive.Step(/*gas=*/1, /*steer=*/0);
        for (MeshCollider* rim : drive.Car().Owner().GetAllInChildren<MeshCollider>()) {
            // A rim must belong to the car's own body, or it would push against the car as a
            // separate thing.
            EXPECT_EQ(rim->AttachedBody(), &drive.Car().rigid());
            // The colliders aren't paired with wheels here, so it is enough that some wheel is
            // within half a metre.
            EXPECT_TRUE(std::ranges::any_of(wheels, [&](const WheelController* wheel) {
                return Distance(rim->Owner().Position(), wheel->wheel.worldPosition) < 0.5f;
            }));
        }
        return drive.Car().Owner().Position().Z;
    };
    const float withoutRims = distanceDriven(/*hasRims=*/false);
    // Two cars that stood still would agree perfectly, so the car must first be shown to have
    // moved.
    EXPECT_GT(withoutRims, 3);
    EXPECT_NEAR(distanceDriven(/*hasRims=*/true), withoutRims, withoutRims * 0.1f);
}

}  // namespace
}  // namespace vexa
