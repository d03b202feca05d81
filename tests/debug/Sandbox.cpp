/*
 * Drives the sandbox scene and the relay scene without a window, in frames of a sixtieth of a
 * second, and reads the player's car after given stretches of time. The fixture loads the sandbox
 * and clears input and World afterwards. State and Car search the World on each call, so they stay
 * right when a key swaps the car. They dereference what they find, so the scene must be loaded
 * first.
 */
#include <gtest/gtest.h>

#include "debug/sandbox/StateSandbox.h"
#include "engine/base/Application.h"
#include "engine/input/Input.h"

namespace vexa {

// The developers' scene for driving.
struct Sandbox : testing::Test {
    Sandbox() {
        Application::SetHeadless(true);
        World::Instance().LoadScene("Sandbox");
        Frames(2);
    }
    ~Sandbox() override {
        Input::Clear();
        World::Instance().Clear();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }
    static void Press(Key key) {
        // Both events go in before the one frame runs, so a full key press falls into a single
        // frame.
        for (const auto what : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
            InputEvent event;
            event.What = what;
            event.Key = key;
            Input::Add(event);
        }
        Frames(1);
    }
    static StateSandbox& State() { return *World::Instance().FindFirst<StateSandbox>(); }
    static Drv_CarControllerV3& Car() { return *State().GetPlayerCar()->drv(); }
};

TEST_F(Sandbox, ThePlayerDrivesFromTheFirstSeconds) {
    Frames(60 * 4);
    EXPECT_GT(Car().speed(), 50);
    EXPECT_TRUE(Car().IsGrounded());
}

TEST_F(Sandbox, AKeyPutsThePlayerIntoTheNextCarAtTheSameSpeed) {
    Frames(60 * 4);
    // The pointers are compared, not the numbers: another car means another set of values.
    const CarValues* before = Car().Owner().Get<CarValueControl>()->Values;
    const float speed = Car().speed();
    Press(Key::C);
    Frames(3);
    EXPECT_NE(Car().Owner().Get<CarValueControl>()->Values, before);
    EXPECT_NEAR(Car().speed(), speed, 5);
    EXPECT_EQ(World::Instance().FindAll<Drv_CarControllerV3>().size(), 1u);
}

TEST_F(Sandbox, APauseStopsTheCarUntilThePlayerGoesOn) {
    Frames(60 * 3);
    Press(Key::Escape);
    ASSERT_EQ(State().StatePaused->State, StateBase::StateActive);
    // Exact equality is meant: a paused car may not move by even one step of the physics.
    const Vector3 place = Car().rigid().StepPosition();
    Frames(60);
    EXPECT_EQ(Car().rigid().StepPosition(), place);
    State().StatePaused->OnResumeButtonClick();
    Frames(30);
    EXPECT_GT(Distance(Car().rigid().StepPosition(), place), 1);
}

// The scene "Game" is for trying out the relay. A developer can open it by its name, without a login.
TEST(RelayTestScene, CarsStartWithNobodySignedIn) {
    Application::SetHeadless(true);
    World& world = World::Instance();
    world.LoadScene("Game");
    for (int i = 0; i < 60 * 8; ++i) world.Frame(1 / 60.0f);
    const auto* car = world.FindFirst<Drv_CarControllerV3>();
    ASSERT_TRUE(car);
    EXPECT_GT(car->speed(), 20);
    world.Clear();
}

}  // namespace vexa
