/*
 * Feeds made-up finger and mouse events to Input, runs World frames and checks what Gestures and
 * Input report. Seen plays a script with one list of events per frame and returns the kinds of
 * gesture in the order they appeared. Input keeps its state between frames and tests, so it is
 * cleared before and after use.
 */
#include "engine/input/Gestures.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/scene/World.h"

using namespace engine;

// The gestures that these events make, frame by frame. One that lasts several frames is listed once.
static std::vector<GestureKind> Seen(std::vector<std::vector<InputEvent>> frames) {
    Input::Clear();
    std::vector<GestureKind> seen;
    frames.resize(frames.size() + 6);  // time for the last gesture to end
    for (const std::vector<InputEvent>& events : frames) {
        for (const InputEvent& event : events) Input::Add(event);
        World::Instance().Frame(1 / 60.0f);
        const GestureKind kind = Gestures::Current().Kind;
        // None is skipped without being remembered, so two taps in a row would be listed as one.
        if (kind != GestureKind::None && (seen.empty() || seen.back() != kind)) seen.push_back(kind);
    }
    Input::Clear();
    return seen;
}

// The mouse counts as a finger, too.
static constexpr int Mouse = 0, RightMouseButton = -1;

static InputEvent Finger(InputEvent::Kind what, float x, float y = 100, int finger = Mouse) {
    return {.What = what, .Finger = finger, .Position = {x, y}};
}

TEST(Gestures, FingersMakeGestures) {
    using In = InputEvent::Kind;
    using Out = GestureKind;
    // Moving by 1 still makes a tap, while the 50 in the next case starts a drag.
    EXPECT_EQ(Seen({{Finger(In::Down, 100)}, {}, {Finger(In::Up, 101)}}), (std::vector{Out::TouchDown, Out::Tap}));
    EXPECT_EQ(Seen({{Finger(In::Down, 100)}, {Finger(In::Move, 150)}, {Finger(In::Move, 160)}, {Finger(In::Up, 160)}}),
              (std::vector{Out::TouchDown, Out::DragStart, Out::Drag, Out::DragEnd}));
    // Both fingers land in the same frame, so no TouchDown comes before the pinch.
    EXPECT_EQ(Seen({{Finger(In::Down, 100), Finger(In::Down, 200, 100, 1)},
                    {Finger(In::Move, 260, 100, 1)},
                    {Finger(In::Up, 260, 100, 1), Finger(In::Up, 100)}}),
              (std::vector{Out::Pinch, Out::PinchEnd}));
    // A wheel has no event for its end. The pinch ends by itself in the empty frames that Seen
    // adds.
    EXPECT_EQ(Seen({{{.What = In::Wheel, .Position = {0, 1}}}}), (std::vector{Out::Pinch, Out::PinchEnd}));
    EXPECT_EQ(Seen({{Finger(In::Down, 100, 100, RightMouseButton)},
                    {Finger(In::Move, 150, 100, Mouse)},
                    {Finger(In::Up, 150, 100, RightMouseButton)}}),
              (std::vector{Out::Twist, Out::TwistEnd}));
    // The finger is never lifted, so no tap may follow, however many empty frames pass.
    EXPECT_EQ(Seen({{Finger(In::Down, 100)}, {}}), (std::vector{Out::TouchDown}));
}

TEST(Gestures, ThePointerIsTheMouseOrTheFirstFinger) {
    using In = InputEvent::Kind;
    constexpr int FirstFinger = 1, SecondFinger = 2;
    for (const int pointer : {Mouse, FirstFinger}) {
        Input::Clear();
        // The second finger moves last, to 10, but the pointer has to stay at 300.
        for (const InputEvent& event : {Finger(In::Down, 100, 100, pointer), Finger(In::Move, 300, 200, pointer),
                                        Finger(In::Down, 20, 20, SecondFinger), Finger(In::Move, 10, 10, SecondFinger)})
            Input::Add(event);
        World::Instance().Frame(1 / 60.0f);
        EXPECT_EQ(Input::PointerPosition().X, 300) << pointer;
    }
    Input::Clear();
}

TEST(Gestures, ATwistEndsWhenItsFingersLeaveTheScreen) {
    using In = InputEvent::Kind;
    std::vector<std::vector<InputEvent>> frames{{Finger(In::Down, 100), Finger(In::Down, 200, 100, 1)}};
    // The second finger moves away at a slant. That is a pinch and a twist at once, and the twist's end is told last.
    for (float way = 3; way < 180; way += 3) frames.push_back({Finger(In::Move, 200 + way, 100 + way, 1)});
    frames.push_back({Finger(In::Up, 380, 280, 1), Finger(In::Up, 100)});
    EXPECT_EQ(Seen(frames).back(), GestureKind::TwistEnd);
}
