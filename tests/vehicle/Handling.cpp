/*
 * Drives cars by script through the physics and checks how they rest, fall, steer, drift, collide
 * and slide along walls. The tests take car values from one shared cache, put a car on a
 * TestDrive, feed it gas and steering step by step and then compare its place, speed or tilt with
 * limits. Some tests run for each car of a list, others compare measured figures between cars. Two
 * tests compare checksums of the path, so there even the last bit of a position counts.
 */
#include <gtest/gtest.h>

#include <bit>

#include "backend/GameConfig.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "reports/HandlingReport.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {

// Reads a car's file at the first request and returns the same object from then on. References
// stay valid while more cars are added, because a map doesn't move its entries. A change made
// through the reference is seen by later tests in the same run.
static CarValues& Model(const std::string& file) {
    static std::map<std::string, CarValues> models;
    // Nothing is replaced if the car is already there; fresh is true only for a new, still empty
    // entry.
    const auto [found, fresh] = models.try_emplace(file);
    if (fresh) {
        Application::SetHeadless(true);
        Problems problems;
        FromJson(Files::ReadJson(Files::Content() / ("cars/" + file + ".json")), found->second, &problems);
        // Problems in a file fail the test that asks for the car first; later requests find it in
        // the map and don't report them again.
        for (const std::string& problem : problems) ADD_FAILURE() << file << ": " << problem;
    }
    return found->second;
}

// Adds the exact bits of a place to a checksum.
static std::uint64_t Mix(std::uint64_t sum, Vector3 v) {
    // The sum is multiplied before each value is added, so the order of the values counts too. It
    // is unsigned and simply wraps around when it overflows.
    for (const float value : {v.X, v.Y, v.Z}) sum = sum * 1099511628211u + std::bit_cast<std::uint32_t>(value);
    return sum;
}

// In these tests, `drive.For(seconds, gas, steer)` drives on, and `drive.Step(gas, steer, boost)` does so for a step of
// 0.02 seconds. The car steers fully to the left at -1, and to the right at 1.
struct CarOfEachClass : testing::TestWithParam<std::string> {};

TEST_P(CarOfEachClass, RestsStillOnItsWheels) {
    TestDrive drive(Model(GetParam()), TestDrive::Place::Plain);
    drive.Start({0, 0, 0});
    // Taken after the start, so that only movement during the three seconds without gas counts.
    const Vector3 before = drive.Position();
    drive.For(3, 0, 0);
    EXPECT_LT(Distance(drive.Position(), before), 0.02f);
    EXPECT_LT(Length(drive.Car().rigid().Velocity()), 0.02f);
    EXPECT_LT(Length(drive.Car().rigid().AngularVelocity()), 0.01f);
    for (const Drv_WheelCollider* wheel : drive.Car().allWheelColliders) {
        const WheelController& w = *wheel->WheelCollider();
        EXPECT_TRUE(w.isGrounded());
        // The ground is at height 0, so the middle of a wheel belongs one tyre radius above it.
        EXPECT_NEAR(w.wheel.worldPosition.Y, w.wheel.tireRadius, 0.03f) << "the tyre neither sinks in nor floats";
    }
}

TEST_P(CarOfEachClass, FallsOnItsWheelsHoweverItIsThrown) {
    TestDrive drive(Model(GetParam()), TestDrive::Place::Plain);
    // A fixed seed gives the same twelve throws in each run, so the number in a failure message
    // can be reproduced.
    Random random(5);
    for (int i = 0; i < 12; ++i) {
        drive.Start({0, 0, 0});
        Body& body = drive.Car().rigid();
        // The car starts four metres up, tilted by up to 60 degrees about X and up to 100 about Z,
        // which can put it past lying on its side.
        body.Teleport({0, 4, 0}, Quaternion::Euler(random.Range(-60.0f, 60.0f), 0, random.Range(-100.0f, 100.0f)));
        body.SetVelocity({random.Range(-8.0f, 8.0f), 0, random.Range(0.0f, 30.0f)});
        drive.For(7, 0, 0);
        // The height of the turned up vector is the cosine of the tilt: 1 is level, 0 is on its
        // side, and 0.98 allows about 11 degrees.
        EXPECT_GT((body.StepRotation() * Vector3::Up).Y, 0.98f) << i;
        EXPECT_LT(std::abs(body.Velocity().Y), 0.05f) << i << ": it no longer bounces";
    }
}

TEST_P(CarOfEachClass, NeverRollsOverOnFlatGround) {
    TestDrive drive(Model(GetParam()), TestDrive::Place::Plain);
    drive.Start({0, 0, 0});
    drive.ReachSpeed(drive.Car().Engine.maxspeed * 0.95f);
    // The worst that thumbs can do: full lock from side to side, with boost.
    for (int i = 0; i < 900; ++i) {
        // The lock changes every 40 steps, or 0.8 seconds, starting on the left: step 45 gives 45
        // / 40 = 1, which is odd, so it steers right. Boost is on for the first 20 of every 200
        // steps.
        drive.Step(1, (i / 40) % 2 ? 1 : -1, i % 200 < 20);
        // A tilt of about 37 degrees is the limit. It is checked after each step, because a car
        // might roll over and land on its wheels again.
        ASSERT_GT((drive.Car().rigid().StepRotation() * Vector3::Up).Y, 0.8f) << i;
    }
}

TEST_P(CarOfEachClass, StraightensWithinASecondAfterAHit) {
    TestDrive drive(Model(GetParam()), TestDrive::Place::Plain);
    drive.Start({0, 0, 0});
    drive.ReachSpeed(100);
    // The hit is a sudden sideways speed together with a spin.
    drive.Car().rigid().PushBy({6, 0, 0}, Push::Velocity);
    drive.Car().rigid().SetAngularVelocity({0, 3, 0});
    // Fifty steps of 0.02 seconds make up the second. The target moves along 30 metres ahead of
    // the car, so the driver only has to straighten up and not return to the old line.
    for (int i = 0; i < 50; ++i) drive.Step(1, drive.SteerTowards(drive.Position() + Vector3{0, 0, 30}));
    EXPECT_LT(std::abs(drive.Car().LocalVelocity().X), 1.5f);
    EXPECT_GT(drive.Car().speed(), 90);
}

// The last argument makes the file name the end of each test's name. GoogleTest accepts only
// letters, digits and underscores there, and each name may occur once.
INSTANTIATE_TEST_SUITE_P(Garage, CarOfEachClass,
                         testing::Values("marlowe", "drover", "cortege", "pinnacle", "heron", "badger", "brivido"),
                         [](const auto& car) { return car.param; });

TEST(Handling, ClassesDriveAsTheyLook) {
    // Measures a whole set of figures for one car; the comparisons below rank the cars against
    // each other and don't fix exact values.
    const auto of = [](const char* file) { return HandlingFigures::Of(Model(file)); };
    const HandlingFigures compact = of("marlowe"), muscle = of("drover"), rally = of("cortege"),
                          touring = of("pinnacle"), buggy = of("heron"), super = of("brivido");
    EXPECT_GT(super.TopSpeed, muscle.TopSpeed);
    EXPECT_GT(muscle.TopSpeed, rally.TopSpeed);
    EXPECT_GT(muscle.TopSpeed, buggy.TopSpeed);
    EXPECT_LT(super.ToHundred, compact.ToHundred);
    EXPECT_GT(rally.Drift, touring.Drift * 2) << "a rally car slides, a touring car holds its line";
    EXPECT_GT(muscle.Drift, compact.Drift);
    EXPECT_LT(super.Lap, touring.Lap);
    EXPECT_LT(touring.Lap, compact.Lap);
    for (const HandlingFigures& f : {compact, muscle, rally, touring, buggy, super}) {
        EXPECT_GT(f.Lap, 0);
        EXPECT_GT(f.BoostGain, 10);  // metres that boost wins in three seconds
        EXPECT_GT(f.AirTime, 1);     // seconds in the air after a ramp
        EXPECT_LT(f.Landing, 1.5f);  // seconds from touch-down until the car is calm
    }
}

TEST(Handling, EveryCarDrivesAsItsCardSays) {
    // Without builds.json, the numbers on a card change nothing about how the car drives.
    const BuildGeneralDTO before = GameConfig::BuildGeneral;
    // This replaces a setting that the whole program shares, which is why the old one was copied
    // first.
    GameConfig::BuildGeneral = FromJson<BuildGeneralDTO>(Files::ReadJson(Files::Content() / "config/builds.json"));
    std::vector<MeasuredCar> cars;
    for (const std::string& path : Files::List("cars")) {
        // Model puts the folder and the ending back on, so only the bare name may remain:
        // "cars/marlowe" becomes "marlowe".
        const std::string file = path.substr(std::string_view("cars/").size());
        CarValues& car = Model(file);
        car.File = file;
        // The pointer leads into Model's map and stays valid while the loop loads further cars.
        cars.push_back({&car, HandlingFigures::Of(car)});
    }
    // Put back before the first ASSERT, which leaves the test when it fails and would otherwise
    // leave the setting changed for the tests after it.
    GameConfig::BuildGeneral = before;
    // Without this, an empty or short list of files would pass unnoticed.
    ASSERT_GT(cars.size(), 20u);
    for (const std::string& broken : FindBrokenPromises(cars)) ADD_FAILURE() << broken;
}

// The driver does the same in each run; only the frames differ.
TEST(Handling, SameAtEveryFrameRate) {
    const auto run = [](float framesPerSecond) {
        // Each run starts from the same random numbers, so that a difference can only come from
        // the frames or from state left behind.
        Random::Shared() = Random(7);
        TestDrive drive(Model("cortege"), TestDrive::Place::TestGround);
        drive.Start({-60, 0, 0});
        // The driver acts in the fixed step and not once per frame. Otherwise a run with more
        // frames would give more inputs, and the paths would differ for that reason alone.
        struct Driver : Component {
            Drv_CarControllerV3* Car = nullptr;
            int Steps = 0;
            std::uint64_t Sum = 0;
            void OnFixedStep() override {
                // A frame at 30 per second lasts longer than a step of 0.02 seconds and can hold
                // two of them. The last frame may thus go past step 400, and those extra steps
                // must not enter the sum.
                if (++Steps > 400) return;
                const bool boosts = Steps > 100 && Steps < 130;
                Car->Inputs().Add(/*gas=*/1,
                                  boosts ? Drv_CarInputControls::BoostPressed : Drv_CarInputControls::BoostReleased,
                                  /*steer=*/Steps % 90 < 30 ? 0.8f : -0.2f, /*brake=*/0);
                Sum = Mix(Sum, Car->rigid().StepPosition());
            }
        };
        Driver& driver = Object::Create("Driver").Add<Driver>();
        driver.Car = &drive.Car();
        while (driver.Steps <= 400) World::Instance().Frame(1 / framesPerSecond);
        return driver.Sum;
    };
    // At 60 and 144 frames per second, a frame is shorter than a step, so some frames hold no step
    // at all; at 30, some hold two.
    const std::uint64_t at60 = run(60);
    EXPECT_EQ(run(30), at60);
    EXPECT_EQ(run(144), at60);
}

TEST(Handling, EqualRunsAreEqualToTheLastBitWhateverRanBefore) {
    const auto run = [] {
        Random::Shared() = Random(7);
        TestDrive drive(Model("drover"), TestDrive::Place::TestGround);
        drive.Start({0, 0, -50});
        std::vector<Drv_CarControllerV3*> others;
        // Five cars stand in a row 12 metres ahead, 2.4 metres apart, at X from -5 to 4.6, so that
        // the run includes a crowd in the way.
        for (int i = 0; i < 5; ++i)
            others.push_back(&drive.AddCar(Model("heron"), {static_cast<float>(i) * 2.4f - 5, 0, -38}));
        drive.For(1, 1, 0);
        // The others get control one second after the driven car has set off towards them.
        for (Drv_CarControllerV3* car : others) car->SetCanControl(true);
        std::uint64_t sum = 1;
        for (int i = 0; i < 400; ++i) {
            for (Drv_CarControllerV3* car : others)
                car->Inputs().Add(0.5f, Drv_CarInputControls::BoostReleased, i % 60 < 20 ? 0.5f : -0.1f, 0);
            drive.Step(1, i % 100 < 40 ? -0.6f : 0.3f, i == 150);
            sum = Mix(sum, drive.Position());
            // The sum takes in the other cars as well, so a difference in any of them shows even
            // if the driven car's path is the same.
            for (const Drv_CarControllerV3* car : others) sum = Mix(sum, car->rigid().StepPosition());
        }
        return sum;
    };
    const std::uint64_t first = run();
    // Another drive with another car comes in between, so that anything it leaves behind would
    // change the second run.
    HandlingFigures::Of(Model("pinnacle"));
    EXPECT_EQ(run(), first);
}

TEST(Handling, ARammedCarStaysOnItsWheelsAndOutsideTheOther) {
    const CarValues& values = Model("tsubame");
    for (const char* rammed : {"marlowe", "drover", "badger"}) {
        for (const float aside : {0.0f, 0.6f, 1.4f}) {
            TestDrive drive(values, TestDrive::Place::Plain);
            Drv_CarControllerV3& other = drive.AddCar(Model(rammed), {aside, 0, 14});
            drive.Start({0, 0, 0});
            other.SetCanControl(true);
            other.rigid().SetVelocity({0, 0, 22});
            // The rear car closes in at 34 - 22 = 12 metres per second. The 14 metres between the
            // middles would be gone in about 1.2 seconds, well within the 150 steps, which last
            // three.
            drive.Car().rigid().SetVelocity({0, 0, 34});
            float upright = 1;
            float nearest = 100;  // metres between the cars' middles while one is behind the other
            for (int i = 0; i < 150; ++i) {
                other.Inputs().Add(1, Drv_CarInputControls::BoostReleased, 0, 0);
                drive.Step(1, 0);
                const Quaternion turned = other.rigid().StepRotation();
                upright = std::min(upright, (turned * Vector3::Up).Y);
                const Vector3 way = other.rigid().StepPosition() - drive.Position();
                // Side by side, the middles may well be closer than a car's length, so such steps
                // don't count.
                if (std::abs(way.X) < 1.5f) nearest = std::min(nearest, Length(way));
            }
            EXPECT_GT(upright, 0.8f) << rammed << " " << aside;
            EXPECT_GT(nearest, 3.4f) << rammed << " " << aside;
        }
    }
}

// The car in the way stands still. It is in the race, or has parked behind the finish.
TEST(Handling, ACarInTheWayIsPushedOffAndCostsSomeSpeed) {
    for (const char* rammed : {"marlowe", "drover"}) {
        for (const float heading : {90.0f, 60.0f, 20.0f, 0.0f}) {
            for (const bool isParked : {false, true}) {
                TestDrive drive(Model("marlowe"), TestDrive::Place::Plain);
                Drv_CarControllerV3& other = drive.AddCar(Model(rammed), {0.3f, 0, 12}, heading);
                drive.Start({0, 0, 0});
                other.IsPlayer = false;  // a rival; a person's car wouldn't give way as easily
                // A parked car is one without control.
                other.SetCanControl(!isParked);
                drive.For(0.5f, 0, 0);
                // 33 metres per second are 118.8 km/h. The upper limit of 118 below therefore asks
                // for a loss, even though the driver keeps giving full gas.
                drive.Car().rigid().SetVelocity({0, 0, 33});
                drive.For(0.5f, 1, 0);
                const std::string what =
                    std::string(rammed) + " " + std::to_string(heading) + (isParked ? " parked" : "");
                EXPECT_GT(drive.Car().speed(), 80) << what;
                EXPECT_LT(drive.Car().speed(), 118) << what;
                // It stood at 12, so it must have been pushed more than four metres along the
                // road.
                EXPECT_GT(other.rigid().StepPosition().Z, 16) << what;
            }
        }
    }
}

TEST(Handling, ACarThatLandsOnAnotherSlidesOff) {
    for (const float aside : {0.0f, 0.5f}) {
        for (const bool hasControl : {true, false}) {
            TestDrive drive(Model("tsubame"), TestDrive::Place::Plain);
            drive.AddCar(Model("marlowe"), {0, 0, 0});
            drive.Start({aside, 2.5f, 0});  // lasts two seconds: the car falls onto the other one and slides off
            // The start must already end with every wheel on the ground; the six seconds below
            // then show that the car stays that way with and without control.
            EXPECT_EQ(drive.Car().GetInAirWheelsCount(), 0) << aside << hasControl;
            drive.Car().SetCanControl(hasControl);
            drive.For(6, 0, 0);
            EXPECT_EQ(drive.Car().GetInAirWheelsCount(), 0) << aside << hasControl;
            EXPECT_LT(std::abs(drive.Position().X), 4) << "it isn't thrown far away " << aside << hasControl;
            EXPECT_GT((drive.Car().rigid().StepRotation() * Vector3::Up).Y, 0.98f) << aside << hasControl;
        }
    }
}

// Two cars drive side by side, and one of them lets its gas go. Returns the metres that the other one gains on it in a
// second and a half. With `lean`, they steer against each other.
static float GainOnNeighbour(bool lean) {
    TestDrive drive(Model("marlowe"), TestDrive::Place::Plain);
    Drv_CarControllerV3& other = drive.AddCar(Model("marlowe"), {2, 0, 0});
    drive.Start({0, 0, 0});
    other.SetCanControl(true);
    for (Drv_CarControllerV3* car : {&drive.Car(), &other}) car->rigid().SetVelocity({0, 0, 30});
    // 75 steps of 0.02 seconds are the second and a half.
    for (int i = 0; i < 75; ++i) {
        // The neighbour is on the right, at X 2, so it leans left while the driven car leans
        // right.
        other.Inputs().Add(0, Drv_CarInputControls::BoostReleased, lean ? -0.1f : 0, 0);
        drive.Step(1, lean ? 0.1f : 0);
    }
    return drive.Position().Z - other.rigid().StepPosition().Z;
}

TEST(Handling, CarsThatLeanOnEachOtherDontStickTogether) {
    const float apart = GainOnNeighbour(/*lean=*/false);
    // The gain without contact must be clear, or the comparison below would mean little.
    EXPECT_GT(apart, 1);
    // Leaning may cost up to a fifth of the gain: if the free car wins 5 metres, the leaning one
    // must win more than 4.
    EXPECT_GT(GainOnNeighbour(/*lean=*/true), 0.8f * apart);
}

TEST(Handling, SlidesAlongWallsAndGetsAwayFromThem) {
    TestDrive drive(Model("marlowe"), TestDrive::Place::Plain);
    Object& wall = Object::Create("Wall");
    wall.SetPosition({6, 1, 200});
    // The wall is one metre thick, so its near face is at X 5.5, and it runs from Z -100 to 500.
    wall.Add<BoxCollider>().Size = {1, 4, 600};
    drive.Start({0, 0, 0});
    drive.ReachSpeed(100);
    drive.For(1.5f, 1, 0.35f);  // into the wall at an angle, and along it
    EXPECT_LT(drive.Position().X, 6);
    EXPECT_GT(drive.Car().speed(), 45) << "the wall doesn't stop it";
    drive.For(1.5f, 1, -0.5f);
    EXPECT_LT(drive.Position().X, 1) << "it gets away from the wall";
}

TEST(Handling, SteeringBackAfterAWallNeitherTurnsACarAcrossTheRoadNorEarnsPoints) {
    for (const char* car : {"marlowe", "drover", "cortege"}) {
        TestDrive drive(Model(car), TestDrive::Place::Plain);
        Object& wall = Object::Create("Wall");
        wall.SetPosition({6, 1, 200});
        wall.Add<BoxCollider>().Size = {1, 4, 600};
        drive.Start({0, 0, 0});
        drive.ReachSpeed(100);
        float points = 0;
        // Points arrive when a drift ends, so the listener has to be there before the driving that
        // might earn them.
        drive.Car().OnDrvStopDrift.Add([&](float more) { points += more; });
        drive.For(0.8f, 1, 1);
        for (int i = 0; i < 60; ++i) {
            drive.Step(1, -1);
            const Vector3 forward = drive.Car().rigid().StepRotation() * Vector3::Forward;
            // Checked at each step, since a car that swings across the road and back would look
            // fine at the end.
            ASSERT_LT(Angle(forward, Vector3::Forward), 65) << car << ", step " << i;
            ASSERT_GT(drive.Car().speed(), 40) << car << ", step " << i;
        }
        // Driving straight gives a drift that is still going on time to end and hand over its
        // points.
        drive.For(2, 1, 0);
        EXPECT_EQ(points, 0) << car;
    }
}

TEST(Handling, OnlyASlideThroughABendIsADriftAndFillsTheBoost) {
    struct Case {
        const char* What;
        float Side;    // seconds for which the driver steers to each side; 0: he doesn't steer
        float WallAt;  // metres to a wall on each side; 0: there are no walls
        float Seconds;
        bool Drifts;
        float Edge = 0;  // metres to each side, where the driver turns back; 0: only time makes him turn
    };
    for (const char* name : {"drover", "cortege"}) {
        // A side of 100 seconds is longer than the whole drive, so the car steers to the right all
        // the time.
        for (const Case& c : {Case{"a bend", 100, 0, 1.5f, true},
                              {"straight on", 0, 0, 9, false},
                              {"short weaving", 0.3f, 0, 9, false},
                              {"weaving", 0.7f, 0, 9, false},
                              {"weaving over the whole road", 1, 0, 9, false},
                              {"sliding smoothly from edge to edge", 0, 0, 12, false, 7},
                              {"turning at a wall from a standstill", 100, 3, 9, false}}) {
            TestDrive drive(Model(name), TestDrive::Place::Plain);
            if (c.WallAt > 0) {
                for (const float side : {-c.WallAt, c.WallAt}) {
                    Object& wall = Object::Create("Wall");
                    // The middle of the wall lies half its thickness further out, at 3.5 or -3.5
                    // for a distance of 3, so that the near face is exactly at the given distance.
                    wall.SetPosition({side + std::copysign(0.5f, side), 1, 200});
                    wall.Add<BoxCollider>().Size = {1, 4, 900};
                }
            }
            float points = 0;
            drive.Car().OnDrvStopDrift.Add([&](float more) { points += more; });
            drive.Start({0, 0, 0});
            if (c.WallAt == 0) drive.ReachSpeed(120);
            // Emptied after the run-up, so that what is in it at the end was earned by the driving
            // below.
            drive.Car().Boost.SetNoS(0);
            // With an edge of 7 metres, the target is at 7 after one second and at -7 after three.
            // With a side of 0.7, the car steers right for 0.35 seconds, then left for 0.7, then
            // right for 0.7.
            for (float at = 0; at < c.Seconds; at += Time::FixedStep) {
                if (c.Edge > 0)  // from one edge to the other in two seconds
                    drive.Step(1, 3 * drive.SteerTowards({c.Edge * std::sin(at * 1.57f), 0, drive.Position().Z + 18}));
                else if (c.Side > 0)  // the first turn is half as long, so that the car weaves about a straight line
                    drive.Step(1, std::fmod(at + c.Side / 2, 2 * c.Side) < c.Side ? 1 : -1);
                else
                    drive.Step(1, 0);
            }
            // A drift has to end before its points arrive, so the car drives straight for a while
            // first.
            drive.For(3, 1, 0);
            EXPECT_EQ(points > 30, c.Drifts) << name << ", " << c.What << ": " << points;
            EXPECT_EQ(drive.Car().Boost.NoS() > 15, c.Drifts)
                << name << ", " << c.What << ": " << drive.Car().Boost.NoS();
            // The two checks above would let a few points or a little boost pass; driving that
            // isn't a drift must earn exactly nothing.
            if (!c.Drifts) EXPECT_EQ(points + drive.Car().Boost.NoS(), 0) << name << ", " << c.What;
        }
    }
}

// A car that leans on a barrier all the time crawls, but gets on.
TEST(Handling, NoBarrierHoldsACar) {
    TestDrive drive(Model("marlowe"), TestDrive::Place::Plain);
    Object& wall = Object::Create("Wall");
    wall.SetPosition({3, 1, 200});
    wall.Add<BoxCollider>().Size = {1, 4, 600};
    wall.Get<BoxCollider>()->SetSurface(&Surface::Named("Barrier"));
    drive.Start({0, 0, 0});
    drive.For(4, 1, 0.35f);
    // Measured after four seconds, when the car is meant to be leaning on the wall already, so the
    // run-up doesn't count. Forty metres in the next six seconds are about 24 km/h.
    const float before = drive.Position().Z;
    drive.For(6, 1, 0.35f);
    EXPECT_LT(drive.Position().X, 3);
    EXPECT_GT(drive.Position().Z - before, 40);
}

TEST(Handling, NoWheelClimbsAWall) {
    TestDrive drive(Model("marlowe"), TestDrive::Place::Plain);
    Object& wall = Object::Create("Wall");
    wall.SetLayer(Physics::Layer("LevelObjectCollider"));     // wheels don't roll on things of this layer
    wall.SetPlace({6, 1, 200}, Quaternion::Euler(0, 0, -8));  // it leans away
    wall.Add<BoxCollider>().Size = {1, 6, 600};
    wall.Get<BoxCollider>()->SetSurface(&Surface::Named("Barrier"));
    drive.Start({0, 0, 0});
    // The height at rest is the reference; climbing by half a metre at any step ends the test.
    const float height = drive.Position().Y;
    drive.ReachSpeed(100);
    for (int i = 0; i < 200; ++i) {
        drive.Step(1, 0.35f);
        ASSERT_LT(drive.Position().Y, height + 0.5f);
    }
}

// Metres that a car gets in five seconds from 100 km/h on, with full gas.
static float DistanceOn(const char* ground, const char* car) {
    // This place is chosen because the function lays its own ground, whose surface is what the
    // tests compare.
    TestDrive drive(Model(car), TestDrive::Place::Nowhere);
    Object& plain = Object::Create("Plain");
    plain.SetLayer(Physics::Layer("Track"));
    // The box is two metres thick, so with its middle at -1 its top is at height 0.
    plain.SetPosition({0, -1, 0});
    BoxCollider& box = plain.Add<BoxCollider>();
    box.Size = {2000, 2, 2000};
    box.SetSurface(&Surface::Named(ground));
    drive.Start({0, 0, 0});
    drive.Car().rigid().SetVelocity({0, 0, 100 / 3.6f});
    drive.For(5, 1, 0);
    // The car started at Z 0, so its place is the distance.
    return drive.Position().Z;
}

TEST(Handling, LeavingTheRoadCostsTimeByGroundAndCar) {
    for (const char* car : {"marlowe", "pinnacle", "brivido"}) {
        const float road = DistanceOn("Tarmac", car);
        for (const char* ground : {"Sand", "Grass", "Snow"}) {
            // If a car gets 200 metres on tarmac, it must get between 100 and 170 on the other
            // ground.
            EXPECT_LT(DistanceOn(ground, car), road * 0.85f) << car << " on " << ground;
            EXPECT_GT(DistanceOn(ground, car), road * 0.5f) << car << " on " << ground;
        }
    }
    // The share of a car's own distance on tarmac, so that a faster car has no advantage in the
    // comparison.
    const auto keeps = [](const char* car) { return DistanceOn("Sand", car) / DistanceOn("Tarmac", car); };
    EXPECT_GT(keeps("heron"), keeps("marlowe") + 0.1f) << "a buggy is made for it";
}

// A car drives along a wall, then turns towards it by `angle` degrees and hits it with the given speed.
class WallHit {
public:
    // The wall's near face is at X 11. After a run-up, the car is set to X 4 with its height and Z
    // kept, turned, and sent off along its nose. The constructor returns only when the bumper
    // reports a wall, so the angle must point the car to the right, and times given to Wait count
    // from the touch.
    WallHit(const char* car, float angle, float kilometresPerHour) : _drive(Model(car), TestDrive::Place::Plain) {
        Object& wall = Object::Create("Wall");
        wall.SetPosition({12, 2, 500});
        wall.Add<BoxCollider>().Size = {2, 4, 1200};
        wall.Get<BoxCollider>()->SetSurface(&Surface::Named("Barrier"));
        _drive.Start({0, 0, 0});
        _drive.ReachSpeed(80);
        Body& body = _drive.Car().rigid();
        const Quaternion way = Quaternion::Euler(0, angle, 0);
        body.Teleport({4, body.StepPosition().Y, body.StepPosition().Z}, way);
        body.SetVelocity(way * Vector3::Forward * (kilometresPerHour / 3.6f));
        while (_drive.Car().Bumper.Wall() == Vector3::Zero) _drive.Step(1, 0);
    }

    void Wait(float seconds) { _drive.For(seconds, 1, 0); }
    float Speed() const { return _drive.Car().speed(); }
    float X() const { return _drive.Position().X; }
    // Degrees between the nose and the way along the wall.
    float Nose() const {
        return SignedAngle(Vector3::Forward, _drive.Car().rigid().StepRotation() * Vector3::Forward, Vector3::Up);
    }

private:
    TestDrive _drive;
};

TEST(Handling, AWallMetAtAnAngleLeavesTheSpeedAlongIt) {
    for (const char* car : {"marlowe", "brivido"}) {
        for (const float angle : {15.0f, 30.0f, 45.0f}) {
            // The part of the speed that points along the wall: at 30 degrees, 150 * 0.87 is about
            // 130 km/h, of which at least 91 must be left.
            const float along = 150 * std::cos(angle * DegreesToRadians);
            WallHit hit(car, angle, 150);
            hit.Wait(0.3f);
            EXPECT_GT(hit.Speed(), along * 0.7f) << car << " at " << angle;
            EXPECT_LT(hit.Speed(), 148) << car << " at " << angle << ": the wall costs some speed";
            EXPECT_NEAR(hit.Nose(), 0, 10) << car << " at " << angle;
        }
    }
}

TEST(Handling, AWallMetSquarelyStopsACarAndLetsItGo) {
    for (const char* car : {"marlowe", "drover", "brivido"}) {
        for (const float speed : {80.0f, 150.0f, 230.0f}) {
            WallHit hit(car, 90, speed);
            // Soon after the touch the car must be slow. By 1.5 seconds it must have turned along
            // the wall and be on its way again.
            hit.Wait(0.1f);
            EXPECT_LT(hit.Speed(), 30) << car << " at " << speed;
            hit.Wait(1.4f);
            EXPECT_NEAR(hit.Nose(), 0, 15) << car << " at " << speed;
            EXPECT_GT(hit.Speed(), 30) << car << " at " << speed;
            EXPECT_LT(hit.X(), 11) << car << " at " << speed;
        }
    }
}

TEST(Handling, AWallStopsTheFastestCar) {
    TestDrive drive(Model("brivido"), TestDrive::Place::Plain);
    Object& wall = Object::Create("Wall");
    wall.SetPosition({0, 1, 400});
    // The wall is only half a metre thick. At 50 metres per second a car moves a whole metre in
    // one step, so it could be before the wall at one step and behind it at the next.
    wall.Add<BoxCollider>().Size = {60, 6, 0.5f};
    drive.Start({0, 0, 0});
    drive.For(14, 1, 0);
    EXPECT_LT(drive.Position().Z, 400);
    // Shows that the car did get to the wall and didn't just stop early.
    EXPECT_GT(drive.Position().Z, 350);
}

}  // namespace vexa
