/*
 * Checks how a car steers, boosts, drifts, jumps, grips the ground and is put back on its wheels,
 * and also the tyre formula, the input delay, tuning, car files and the camera. A driving test
 * typically builds a TestDrive from the values of Marlowe(), places the car with Start and lets
 * time pass with Step, For or ReachSpeed. In between it reads the car's state or counts its
 * events, so handlers have to be added before the steps they should observe. The world, the key
 * input and the headless switch are shared between tests, so a test that leaves something behind
 * in them can disturb the next.
 */
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "gamedata/CarCheck.h"
#include "vehicle/assembly/TestDrive.h"
#include "vehicle/camera/CameraEnviromentDetection.h"
#include "vehicle/drive/TuningCalculator.h"
#include "vehicle/drive/parts/CarExhaustSpot.h"
#include "vehicle/effects/CarChassisEffects.h"

namespace vexa {

// The lambda runs once, at the first call, and all callers then share the same values. They are
// const, so a test that needs other values works on a copy.
static const CarValues& Marlowe() {
    static CarValues values = [] {
        // This comes before the return, so a car built from these values is already built in
        // headless mode.
        Application::SetHeadless(true);
        auto read = FromJson<CarValues>(Files::ReadJson(Files::Content() / "cars/marlowe.json"));
        // The reader gets only the contents of the file, so the name is set by hand.
        read.File = "marlowe";
        return read;
    }();
    return values;
}

// Grip is not simply more with more slip. On dry tarmac it is highest near a slip of 0.1 and falls
// to 0.749 at 1, while on grass it still grows from 0.165 to 0.449.
TEST(Tyres, GripFollowsTheMagicFormula) {
    struct Case {
        FrictionPresetEnum Ground;
        float Slip, Grip;
    };
    using enum FrictionPresetEnum;
    // Only the first entry names its type. That is enough for the compiler to make the whole list
    // a list of Case.
    for (const Case& c : {Case{TarmacDry, 0.05f, 0.797f},
                          {TarmacDry, 0.1f, 0.918f},
                          {TarmacDry, 0.2f, 0.891f},
                          {TarmacDry, 0.5f, 0.816f},
                          {TarmacDry, 1, 0.749f},
                          {Grass, 0.05f, 0.165f},
                          {Grass, 0.5f, 0.449f},
                          {Ice, 0.2f, 0.093f},
                          {Ice, 1, 0.096f}}) {
        // The enum value serves as the index, so the presets have to stand in the list in the
        // order of the enum.
        const FrictionPreset& preset = FrictionPreset::FrictionPresetList()[static_cast<std::size_t>(c.Ground)];
        EXPECT_NEAR(FrictionPreset::GetFrictionValue(c.Slip, preset.BCDE), c.Grip, 0.001f) << preset.name;
        // Slip in the other direction gives the same grip with the same sign, not a negative one.
        EXPECT_NEAR(FrictionPreset::GetFrictionValue(-c.Slip, preset.BCDE), c.Grip, 0.001f);
        // At reads a sampled curve instead of computing the formula, hence a tolerance ten times
        // as wide.
        EXPECT_NEAR(preset.At(c.Slip), c.Grip, 0.01f) << preset.name << " sampled";
    }
}

// Each sample holds gas, boost, steering and brake. The boost is 1 while its button is released, and 5 while it is
// pressed.
struct InputBuffer : testing::Test {
    // Lets that much game time pass.
    static void Wait(float seconds) { World::Instance().Frame(seconds); }
};

TEST_F(InputBuffer, WithoutDelayTheLastSampleCounts) {
    Drv_CarInputControls inputs;
    inputs.Add(1, 1, 0.5f, 0);
    inputs.Add(0.5f, 5, -1, 0);
    EXPECT_EQ(inputs.Get().SteerInput, -1);
    EXPECT_EQ(inputs.Get().BoostInput, 5);
    // Only the boost goes back to its released value of 1. The gas of the same sample stays at
    // 0.5.
    inputs.ResetBoostInput();
    EXPECT_EQ(inputs.Get().BoostInput, 1);
    EXPECT_EQ(inputs.Get().GasInput, 0.5f);
}

TEST_F(InputBuffer, DelayedSamplesComeLaterAndAveraged) {
    // The first four numbers are what Get returns until a sample is due, in the same order as in
    // Add.
    Drv_CarInputControls inputs(0, 1, 0, 0, /*delay=*/0.1);
    inputs.Add(1, 1, 1, 0);
    inputs.Add(1, 1, 1, 0);
    inputs.Add(1, 5, -0.5f, 0);
    // The samples are now 80 ms old and the delay is 100 ms. The next wait makes them 120 ms old,
    // so all three become due together.
    Wait(0.08f);
    EXPECT_EQ(inputs.Get().GasInput, 0) << "too early";
    Wait(0.04f);
    EXPECT_EQ(inputs.Get().GasInput, 1);
    // The mean of 1, 1 and 5 is 7/3. The steering is likewise (1 + 1 - 0.5) / 3 = 0.5.
    EXPECT_FLOAT_EQ(inputs.Get().BoostInput, 7.0f / 3);
    EXPECT_FLOAT_EQ(inputs.Get().SteerInput, 0.5f);
}

TEST_F(InputBuffer, AFullRingLosesTheOldestSample) {
    Drv_CarInputControls inputs(0, 1, 0, 0, /*delay=*/0.05);  // has room for 7 samples
    // The eighth sample takes the place of the first. Each value is the number of its sample, so
    // the result tells which samples were used.
    for (int i = 1; i <= 8; ++i) {
        inputs.Add(static_cast<float>(i), 1, 0, 0);
        Wait(0.001f);
    }
    Wait(0.0435f);  // now 51.5 ms have passed since the first sample, and 50.5 ms since the second
    // Had the first sample survived, the mean of 1 and 2 would be 1.5. The third is only 49.5 ms
    // old and has to wait.
    EXPECT_FLOAT_EQ(inputs.Get().GasInput, 2) << "the first sample is lost, and only the second is due";
}

TEST(Tuning, BuildsStretchTheCurveAndLoadTheBody) {
    // The factor 1.1 stretches the speeds, so 100 becomes 110, and the factor 2 scales the values,
    // so 0.8 becomes 1.6. A value of 0 stays 0, but its speed still moves from 200 to 220.
    const Curve curve = TuningCalculator::GetSpeedCurve({{0, 1}, {100, 0.8f}, {200, 0}}, 1.1f, 2);
    ASSERT_EQ(curve.Keys.size(), 3u);
    EXPECT_FLOAT_EQ(curve.Keys[0].Value, 2);
    EXPECT_FLOAT_EQ(curve.Keys[1].Time, 110);
    EXPECT_FLOAT_EQ(curve.Keys[1].Value, 1.6f);
    EXPECT_FLOAT_EQ(curve.Keys[2].Time, 220);
    EXPECT_FLOAT_EQ(curve.Keys[2].Value, 0);
    // A body has five levels. Its mass falls evenly from 1.5 times 500 at level 0 to 500 at level 5. Its downforce is
    // half of 100 at each level below the last, and 100 at the last.
    EXPECT_FLOAT_EQ(TuningCalculator::GetBodysMassValue(1, 500, 5, 1.5f), 700);
    EXPECT_FLOAT_EQ(TuningCalculator::GetBodysDownforceValue(4, 100, 5, 0.5f), 50);
    EXPECT_FLOAT_EQ(TuningCalculator::GetBodysDownforceValue(5, 100, 5, 0.5f), 100);
}

// TestDrive::Step takes gas, steering and boost. TestDrive::For takes the seconds first, and then the same.
TEST(Car, TurnsItsWheelsLessTheFasterItGoes) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    // The angle falls evenly from 40 degrees at rest to 15 at 100 km/h, and then stays.
    EXPECT_NEAR(drive.Car().Steering.steerAngle, 40, 0.1f);
    drive.ReachSpeed(50);
    // Halfway to 100 km/h the angle is 40 - 25 / 2 = 27.5. Each km/h takes off a quarter of a
    // degree, so the tolerance allows for a speed that is about 1 km/h off.
    EXPECT_NEAR(drive.Car().Steering.steerAngle, 27.5f, 0.3f);
    // Beyond 100 km/h the angle no longer depends on the exact speed, so it can be compared
    // without a tolerance.
    drive.ReachSpeed(105);
    EXPECT_FLOAT_EQ(drive.Car().Steering.steerAngle, 15);
}

TEST(Car, ABoostSpendsOneChunkAndTellsItsBeginningAndEnd) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    Drv_CarControllerV3& car = drive.Car();
    // One chunk is a third of 100, about 33.3, so 40 is enough for one boost and leaves 6.7, too
    // little for a second.
    car.Boost.SetNoS(40);
    ASSERT_EQ(car.Boost.NoSState(), NosState::Ready);
    int begun = 0, ended = 0;
    car.OnDrvNosStartUse.Add([&] { ++begun; });
    car.OnDrvNosStopUse.Add([&](Vector3) { ++ended; });
    drive.Step(0.7f, 0, true);
    EXPECT_EQ(begun, 0) << "a boost needs more gas than that";
    float seconds = 0;
    drive.Step(1, 0, true);
    // The button was down for one step only. The boost has to go on without it until its chunk is
    // spent, which takes 33.3 / 25 = 1.33 seconds.
    for (; car.Boost.NoSState() == NosState::Using; seconds += Time::FixedStep) drive.Step(1, 0);
    EXPECT_EQ(begun, 1);
    EXPECT_EQ(ended, 2) << "once when the boost ends, and once more when the store is checked for the next one";
    EXPECT_EQ(car.Boost.NoSState(), NosState::NotReady);
    EXPECT_NEAR(car.Boost.NoS(), 6.7f, 1) << "a boost takes a third of a full store, which holds 100";
    EXPECT_NEAR(seconds, 1.33f, 0.05f) << "it takes 25 a second";
}

TEST(Car, ItsExhaustsBurnExactlyWhileItBoosts) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    CarBoost& boost = drive.Car().Boost;
    // A third of 150 is 50, which lasts 2 seconds at 25 a second.
    boost.MaxNos = 150;  // as much as the best cars have
    boost.SetNosChuckSize(CarBoost::EvenShare);
    CarExhaustSpot& exhausts = *drive.Car().CarExhaustSpot;
    // The switch is off only while OnStart makes the flames, and then goes back on for the rest of
    // the test.
    Application::SetHeadless(false);
    exhausts.OnStart();  // a headless game would make no flames
    Application::SetHeadless(true);
    boost.SetNoS(boost.MaxNos);
    EXPECT_FALSE(exhausts.IsBoostEffectPlaying());
    drive.Step(1, 0, true);
    float seconds = 0;
    for (; boost.IsBoosting(); seconds += Time::FixedStep) {
        EXPECT_TRUE(exhausts.IsBoostEffectPlaying()) << seconds;
        drive.Step(1, 0);
    }
    // This also guards the loop above: if no boost had begun, its body would never have run and
    // nothing would have been checked.
    EXPECT_GT(seconds, 1.7f) << "a third of this store lasts 2 seconds";
    drive.For(0.4f, 1, 0);  // time enough for the flames to go out
    EXPECT_FALSE(exhausts.IsBoostEffectPlaying());
}

TEST(Car, ItsShadowGoesWithIt) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    Drv_CarControllerV3& car = drive.Car();
    // The effects are an object of their own, not part of the car, so they have to notice by
    // themselves that the car has been switched off.
    auto& effects = *Instantiate("vehicles/car-effects")->Get<CarChassisEffects>();
    effects.MyStart(car, /*effectPosition=*/{}, /*shadowSize=*/{2, 4});
    for (const bool isThere : {true, false}) {
        car.Owner().SetActive(isThere);
        World::Instance().Frame(Time::FixedStep);
        EXPECT_EQ(effects.inspShadow->Tint.A > 0, isThere);
        // Effects on inactive objects are included, else hidden ones would escape the check.
        for (const Particles* effect : effects.Owner().GetAllInChildren<Particles>(InactiveToo))
            EXPECT_EQ(effect->Opacity, isThere ? 1 : 0);
    }
}

TEST(Car, ALongSlideIsADriftAndAJumpIsCounted) {
    TestDrive drive(Marlowe(), TestDrive::Place::TestGround);
    drive.Start({-60, 0, -100});
    Drv_CarControllerV3& car = drive.Car();
    int drifts = 0, jumps = 0;
    float driftPoints = 0, airTime = 0;
    car.OnDrvStartDrift.Add([&] { ++drifts; });
    // A slide may end more than once, so the best result is kept and a short one after it cannot
    // overwrite it.
    car.OnDrvStopDrift.Add([&](float points) { driftPoints = std::max(driftPoints, points); });
    car.OnDrvCarStartAir.Add([&] { ++jumps; });
    car.OnDrvCarLanding.Add([&](float, float seconds) { airTime = std::max(airTime, seconds); });
    drive.ReachSpeed(110);
    drive.For(1.3f, 1, 1);
    // Driving straight on lets the drift end, and its points are only told at the end.
    drive.For(4, 1, 0);
    EXPECT_GE(drifts, 1);
    EXPECT_GT(driftPoints, 25) << "each second of a drift is worth a hundred";
    // The handlers stay attached over the second start, so the counts go on from the first part.
    drive.Start({120, 0, -190});  // ahead lies the big ramp of the test ground
    drive.For(11, 1, 0);
    EXPECT_GE(jumps, 1);
    EXPECT_GT(airTime, 1);
}

TEST(Car, ManyClassesFillTheirBoostWithTimeAndSomeBySliding) {
    // A copy, because the class is changed below.
    CarValues values = Marlowe();
    TestDrive drive(values, TestDrive::Place::Plain);
    const auto filled = [&](CarClass carClass, float steer) {
        values.Class = carClass;
        // The attributes are the same for each class, so a difference in filling comes from the
        // class or the steering.
        constexpr AttributeData attributes{.Speed = 200, .Acceleration = 200, .Handling = 200, .Boost = 200};
        drive.Car().Owner().Get<CarValueControl>()->ChangeCarValues(values, CarLook(), attributes);
        drive.Start({});
        drive.ReachSpeed(100);
        // Read only after the car is at speed, so that what it gains while speeding up does not
        // count.
        const float before = drive.Car().Boost.NoS();
        drive.For(1, 1, steer);
        return drive.Car().Boost.NoS() - before;
    };
    EXPECT_GT(filled(CarClass::Compact, 0), 4);
    EXPECT_FLOAT_EQ(filled(CarClass::Muscle, 0), 0);
    EXPECT_GT(filled(CarClass::Muscle, 1), 1);
}

TEST(Car, SpinningOnTheSpotIsNoDriftAndABumpIsNoJump) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    int scored = 0;
    drive.Car().OnDrvStartDrift.Add([&] { ++scored; });
    drive.Car().OnDrvCarStartAir.Add([&] { ++scored; });
    drive.Start({});
    Body& body = drive.Car().rigid();
    const Vector3 slowSlide{3, 0, 1};  // metres a second, mostly to the right: too slow for a drift
    for (int i = 0; i < 100; ++i) {
        // The velocity is set anew before each step and turned with the car. The car thus keeps
        // sliding at the same angle, about 72 degrees off its nose, at just over 3 metres a
        // second, however it spins.
        body.SetVelocity(body.StepRotation() * slowSlide);
        drive.Step(1, 1);
    }
    // A small hop. The next test counts a push of 6 metres a second as a real jump.
    body.PushBy({0, 1.2f, 0}, Push::Velocity);
    drive.For(1, 0, 0);
    EXPECT_EQ(scored, 0);
}

TEST(Car, NeitherAWallNorBeingPutBackIsAJump) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    Object& wall = Object::Create("Wall");
    wall.SetPosition({0, 2, 60});
    BoxCollider& box = wall.Add<BoxCollider>();
    box.Size = {100, 4, 2};
    box.SetSurface(&Surface::Named("Barrier"));
    float points = 0;
    // Points are added up over all three parts of the test, so the check in the last part relies
    // on the sum still being 0.
    drive.Car().OnDrvCarLanding.Add([&](float won, float) { points += won; });
    Body& body = drive.Car().rigid();

    drive.Start({0, 0, 50});
    // The near face of the wall is at z = 59. At 40 metres a second the car covers those 9 metres
    // in less than 0.23 seconds, so it has hit the wall before it is pushed up.
    body.SetVelocity({0, 0, 40});
    drive.For(0.3f, 0, 0);
    body.PushBy({0, 6, 0}, Push::Velocity);  // as a wall may throw it
    drive.For(3, 0, 0);
    EXPECT_EQ(points, 0);

    drive.Start({0, 0, 0});
    body.SetKinematic(true);
    // Without this step the body would be kinematic only between two steps, and the car would have
    // no step in which to notice it.
    drive.Step(0, 0);
    // The car then falls from 3.5 metres, a real flight that must still bring no points.
    body.Teleport({0, 3.5f, 0}, {});
    body.SetKinematic(false);
    drive.For(3, 0, 0);
    EXPECT_EQ(points, 0);

    body.PushBy({0, 6, 0}, Push::Velocity);
    drive.For(3, 0, 0);
    EXPECT_GT(points, 100) << "the next real jump counts again";
}

TEST(Car, BeingPutBackEndsADriftWithoutPoints) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    Drv_CarControllerV3& car = drive.Car();
    // No drift has ended yet while this is -1. A 0 at the end therefore proves that the event came
    // and brought nothing.
    float points = -1;
    car.OnDrvStopDrift.Add([&](float won) { points = won; });
    drive.Start({});
    drive.ReachSpeed(110);
    drive.For(1.3f, 1, 1);
    // Without a drift under way, the rest would prove nothing.
    ASSERT_TRUE(car.Stunts.DriftingNow);
    car.rigid().SetVelocity({});
    car.rigid().SetKinematic(true);
    // Gas and steering stay as they were, so it is not the driver who ends the drift.
    drive.For(1, 1, 1);
    EXPECT_EQ(points, 0);
}

TEST(Car, KeepsItsBoostWhileItIsPutBack) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    Drv_CarControllerV3& car = drive.Car();
    car.Boost.SetNoS(40);
    car.rigid().SetKinematic(true);
    // The boost button is down for the whole second, yet nothing may be spent. The store may still
    // fill, so the check below allows more than 40.
    drive.For(1, 1, 0, true);
    EXPECT_EQ(car.Boost.NoSState(), NosState::Ready);
    EXPECT_GE(car.Boost.NoS(), 40);
    car.rigid().SetKinematic(false);
    drive.Step(1, 0, true);
    EXPECT_TRUE(car.Boost.IsBoosting());
}

TEST(Car, IsPutOnItsWheelsAfterThreeSecondsOnItsRoof) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    drive.Start({});
    Body& body = drive.Car().rigid();
    // The 180 degrees turn the car onto its roof, and the 40 are the heading it has to keep.
    body.Teleport({0, 1, 0}, Quaternion::Euler(0, 40, 180));
    body.SetLocks(LockRotation);  // wedged: else it rolls back by itself
    drive.For(2.8f, 0, 0);
    // This is the height of the car's own up direction: 1 when it stands on its wheels, -1 when it
    // lies on its roof.
    EXPECT_LT((body.StepRotation() * Vector3::Up).Y, -0.9f);
    drive.For(3, 0, 0);
    EXPECT_GT((body.StepRotation() * Vector3::Up).Y, 0.95f);
    EXPECT_NEAR(body.StepRotation().EulerAngles().Y, 40, 3) << "it keeps its heading";
}

TEST(Car, GroundDecidesTheGripUnderEachWheel) {
    TestDrive drive(Marlowe(), TestDrive::Place::TestGround);
    struct Case {
        Vector3 Place;
        FrictionPresetEnum Ground;
    };
    using enum FrictionPresetEnum;
    // Each place has to lie far enough inside its patch for all wheels to stand on the same
    // ground.
    for (const Case& c : {Case{{0, 0, 0}, TarmacDry},
                          {{-17, 0, -33}, Ice},
                          {{17, 0, -33}, Gravel},
                          {{-17, 0, 5}, Water},
                          {{17, 0, 5}, TarmacWet},
                          {{200, 0, 0}, Grass}}) {
        drive.Start(c.Place);
        for (const FrictionPresetEnum ground : drive.Car().GetWheelsFrictionPresetEnums())
            EXPECT_EQ(ground, c.Ground) << c.Place.X << ", " << c.Place.Z;
    }
}

TEST(Car, WheelsSeekTheGroundWithOneRayAtLeast) {
    TestDrive drive(Marlowe(), TestDrive::Place::Plain);
    for (Drv_WheelCollider* collider : drive.Car().allWheelColliders) {
        WheelController& wheel = *collider->WheelCollider();
        // Zero in both directions asks for no rays at all. MyStart then sets the wheel up again
        // with these values, and it must still find the ground.
        wheel.forwardScanResolution = wheel.sideToSideScanResolution = 0;
        wheel.MyStart();
    }
    drive.Start({0, 0, 0});
    drive.For(2, 0, 0);
    for (const Drv_WheelCollider* wheel : drive.Car().allWheelColliders)
        EXPECT_TRUE(wheel->WheelCollider()->isGrounded());
}

TEST(Car, KeysDriveIt) {
    const TestDrive ground(Marlowe(), TestDrive::Place::Plain);  // its own car doesn't listen to keys
    Object& car = PlayableCarBuilder::BuildPlayerCar(Marlowe()).Owner();
    car.SetPlace({20, 0.6f, 0}, {});
    auto& controller = *car.Get<Drv_CarControllerV3>();
    controller.SetCanControl(true);
    InputEvent key;
    key.What = InputEvent::Kind::KeyDown;
    key.Key = Key::Right;
    // This key is never released, so the car keeps steering right until the input is cleared at
    // the end.
    Input::Add(key);
    for (int i = 0; i < 30; ++i) World::Instance().Frame(Time::FixedStep);
    EXPECT_FLOAT_EQ(controller.Inputs().Get().SteerInput, 1);
    EXPECT_EQ(controller.Inputs().Get().GasInput, 1) << "the gas is always down";

    int boosts = 0;
    controller.OnDrvNosStartUse.Add([&] { ++boosts; });
    // Sends the event once and then runs the steps. A key counts as down until its KeyUp arrives,
    // so it need not be sent again.
    const auto hold = [&](InputEvent::Kind what, int steps) {
        key.What = what;
        key.Key = Key::Space;
        Input::Add(key);
        for (int i = 0; i < steps; ++i) World::Instance().Frame(Time::FixedStep);
    };
    controller.Boost.SetNoS(controller.Boost.NosChuckSize());
    hold(InputEvent::Kind::KeyDown, 5);
    hold(InputEvent::Kind::KeyUp, 100);
    // The store soon holds enough for a boost again. The key is up, so no second boost may begin.
    controller.Boost.SetNoS(controller.Boost.NosChuckSize() - 0.1f);
    for (int i = 0; i < 100; ++i) World::Instance().Frame(Time::FixedStep);
    EXPECT_EQ(boosts, 1) << "one press, one boost";
    // The store did fill up again, so the missing second boost is due to the released key and not
    // to an empty store.
    EXPECT_EQ(controller.Boost.NoSState(), NosState::Ready);

    // The key is pressed and released within one frame, which may be shorter than a physics step.
    for (const float frame : {1 / 240.0f, 1 / 60.0f, 1 / 20.0f}) {
        controller.Boost.SetNoS(controller.Boost.NosChuckSize());
        boosts = 0;
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Space});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Space});
        // Three seconds are more than one boost takes, so a wrong second one would have time to
        // begin. A short frame may end before any physics step has seen the press, and a long one
        // may hold several steps that must not each count it.
        for (float t = 0; t < 3; t += frame) World::Instance().Frame(frame);
        EXPECT_EQ(boosts, 1) << frame;
    }
    // The right key is still down and would otherwise steer in later tests.
    Input::Clear();
}

TEST(CarFiles, ABrokenFileIsReportedFieldByFieldAndItsCarStillDrives) {
    CarValues broken;
    broken.File = "wreck";
    Problems problems;
    // Only the mass has the wrong type, so it alone is reported here. The negative radius and the
    // curve with a single key are readable numbers, and RepairCarValues has to find them.
    FromJson(ParseJson(R"({"CarMass": "heavy", "WheelRadius": -2, "NewSpeedCurve": {"Keys": [[0, 1]]}})").Value, broken,
             &problems);
    ASSERT_EQ(problems.size(), 1u);
    EXPECT_NE(problems[0].find("CarMass"), std::string::npos);
    const Problems repaired = RepairCarValues(broken);
    const auto names = [&](const char* field) {
        return std::ranges::any_of(repaired, [&](const std::string& text) {
            return text.starts_with("cars/wreck.json: ") && text.find(field) != std::string::npos;
        });
    };
    // The last two are not in the JSON at all, so missing fields have to be reported, too.
    for (const char* field : {"WheelRadius", "NewSpeedCurve", "WheelPowers", "FrontLeftWheelPos"})
        EXPECT_TRUE(names(field)) << field;
    // The first call changed the values in place, so a second one finds nothing left to repair.
    EXPECT_TRUE(RepairCarValues(broken).empty());
    TestDrive drive(broken, TestDrive::Place::Plain);
    drive.Start({});
    EXPECT_TRUE(drive.ReachSpeed(90));
}

TEST(CarFiles, AllShippedFilesAreSound) {
    for (const std::string& file : Files::List("cars")) {
        Problems problems;
        auto values = FromJson<CarValues>(Files::ReadJson(Files::Content() / (file + ".json")), &problems);
        values.File = file.substr(5);  // without "cars/"
        // The message is built only when the check fails, so problems[0] is not touched while the
        // list is empty.
        EXPECT_TRUE(problems.empty()) << file << ": " << problems[0];
        const Problems repaired = RepairCarValues(values);
        EXPECT_TRUE(repaired.empty()) << repaired[0];
    }
}

TEST(Camera, TheCameraRisesOverWhatHidesTheCar) {
    // The car has no collider and so cannot hide itself from the camera.
    Object& car = Object::Create("Car");
    auto& camera = Object::Create("Camera").Add<FollowCamera>();
    camera.Offset = {0, 3, -10};
    camera.AddTarget(car);
    auto& clearView = camera.Owner().Add<CameraEnviromentDetection>();
    clearView.MyStart();
    const auto run = [](int frames) {
        while (frames--) World::Instance().Frame(0.02f);
    };
    run(10);
    EXPECT_EQ(camera.Offset.Y, 3);
    Object& wall = Object::Create("Wall");
    // The wall reaches from the ground to a height of 8 and stands halfway between the camera and
    // the car.
    wall.SetPosition({0, 4, -5});
    wall.Add<BoxCollider>().Size = {10, 8, 1};
    run(50);
    EXPECT_TRUE(clearView.IsHit);
    const float raised = camera.Offset.Y;
    EXPECT_GT(raised, 4);
    wall.Destroy();
    run(500);
    EXPECT_FALSE(clearView.IsHit);
    EXPECT_NEAR(camera.Offset.Y, 3, 0.1f);
    // Set only after the camera has come down again. From then on the height must be left alone,
    // not pulled back to 3.
    camera.Offset.Y = 5;
    run(50);
    EXPECT_EQ(camera.Offset.Y, 5) << "with a clear view it stands where others put it";
    World::Instance().Clear();
}

}  // namespace vexa
