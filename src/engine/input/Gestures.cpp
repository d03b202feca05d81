#include "engine/input/Gestures.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>
#include <vector>

#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"

namespace engine {

static constexpr double LongTapSeconds = 0.5;
static constexpr double DoubleTapSeconds = 0.3;
static constexpr float DoubleTapReach = 0.05f;  // between both taps, in parts of the screen's height
static constexpr float WheelPinch = 30;         // pixels for each step
static constexpr float MouseTwist = 0.4f;       // degrees for each pixel

namespace {

struct Reader {
    Gesture Current;
    // Gestures for the next frames: several can happen in one frame, but Current tells only one in each.
    std::deque<Gesture> Waiting;

    enum class State { Idle, Pressed, LongPressed, Dragging, TwoFingers } FingerState = State::Idle;
    static constexpr double LongAgo = -10;
    double PressedAt = 0, TappedAt = LongAgo;
    Vector2 TapPosition;
    float Apart = 0, Angle = 0;  // pixels and degrees between the two fingers, in the last frame
    bool IsPinching = false, IsTwisting = false, IsMouseTwisting = false, IsWheeling = false;

    void Tell(GestureKind kind, Vector2 position) { Waiting.push_back({.Kind = kind, .Position = position}); }

    // Waiting movements of one kind are added up. Told one by one, they would go on long after the fingers have left.
    void TellMovement(const Gesture& movement) {
        const auto same = std::ranges::find(Waiting, movement.Kind, &Gesture::Kind);
        if (same == Waiting.end()) {
            Waiting.push_back(movement);
            return;
        }
        same->Position = movement.Position;
        same->Delta += movement.Delta;
        same->PinchDelta += movement.PinchDelta;
        same->TwistAngle += movement.TwistAngle;
    }

    void Frame() {
        std::vector<Touch> touches;
        for (const Touch& touch : Input::Touches())
            if (!touch.OverUi) touches.push_back(touch);
        if (touches.size() >= 2)
            ReadTwo(touches[0], touches[1]);
        else
            ReadOne(touches.empty() ? std::nullopt : std::optional(touches[0]));
        ReadMouse();
        Current = {};
        if (Waiting.empty()) return;
        Current = Waiting.front();
        Waiting.pop_front();
    }

    void EndTwo(Vector2 position) {
        if (IsPinching) Tell(GestureKind::PinchEnd, position);
        if (IsTwisting) Tell(GestureKind::TwistEnd, position);
        IsPinching = IsTwisting = false;
        FingerState = State::Idle;
    }

    void ReadOne(const std::optional<Touch>& touch) {
        if (!touch) {
            if (FingerState == State::TwoFingers) EndTwo(Input::PointerPosition());
            FingerState = State::Idle;
            return;
        }
        // Of two fingers, one was lifted. The finger that still touches the screen starts no new gesture.
        if (FingerState == State::TwoFingers) return EndTwo(touch->Position);
        if (touch->Phase == TouchPhase::Began) {
            FingerState = State::Pressed;
            PressedAt = Time::UnscaledNow();
            // Tells where the finger came down. A quick finger may have moved on since, within the same frame.
            return Tell(GestureKind::TouchDown, touch->Start);
        }
        if (touch->Phase == TouchPhase::Cancelled) {
            if (FingerState != State::Idle) Tell(GestureKind::Cancel, touch->Position);
            FingerState = State::Idle;
            return;
        }
        const bool hasEnded = touch->Phase == TouchPhase::Ended;
        const float moved = Distance(touch->Position, touch->Start);
        if ((FingerState == State::Pressed || FingerState == State::LongPressed) &&
            moved >= ShortestDrag * Canvas::ScreenSize().Y) {
            FingerState = State::Dragging;
            Tell(GestureKind::DragStart, touch->Start);
        }
        if (FingerState == State::Pressed && !hasEnded && Time::UnscaledNow() - PressedAt >= LongTapSeconds) {
            FingerState = State::LongPressed;
            Tell(GestureKind::LongTap, touch->Position);
        }
        if (FingerState == State::Dragging && !(touch->Delta == Vector2{}))
            TellMovement({.Kind = GestureKind::Drag, .Position = touch->Position, .Delta = touch->Delta});
        if (!hasEnded) return;
        if (FingerState == State::Dragging) Tell(GestureKind::DragEnd, touch->Position);
        if (FingerState == State::Pressed) TellTap(touch->Position);
        FingerState = State::Idle;
    }

    void TellTap(Vector2 position) {
        const double now = Time::UnscaledNow();
        const bool isSecond = now - TappedAt < DoubleTapSeconds &&
                              Distance(position, TapPosition) < DoubleTapReach * Canvas::ScreenSize().Y;
        Tell(isSecond ? GestureKind::DoubleTap : GestureKind::Tap, position);
        TappedAt = isSecond ? LongAgo : now;  // a third tap is a single one again
        TapPosition = position;
    }

    void ReadTwo(const Touch& a, const Touch& b) {
        const Vector2 between = b.Position - a.Position, middle = (a.Position + b.Position) * 0.5f;
        const float apart = Length(between), angle = std::atan2(between.Y, between.X) * RadiansToDegrees;
        if (FingerState != State::TwoFingers) {
            if (FingerState == State::Dragging) Tell(GestureKind::DragEnd, a.Position);
            FingerState = State::TwoFingers;
        } else {
            // Half a pixel or a tenth of a degree is only trembling.
            const float pinch = apart - Apart, twist = DeltaAngle(Angle, angle);
            if (std::abs(pinch) > 0.5f) {
                IsPinching = true;
                TellMovement({.Kind = GestureKind::Pinch, .Position = middle, .PinchDelta = pinch});
            }
            if (std::abs(twist) > 0.1f) {
                IsTwisting = true;
                TellMovement({.Kind = GestureKind::Twist, .Position = middle, .TwistAngle = twist});
            }
        }
        Apart = apart;
        Angle = angle;
    }

    void ReadMouse() {
        const Vector2 at = Input::PointerPosition();
        const float steps = Input::Wheel().Y;
        if (steps != 0) TellMovement({.Kind = GestureKind::Pinch, .Position = at, .PinchDelta = steps * WheelPinch});
        if (steps == 0 && IsWheeling) Tell(GestureKind::PinchEnd, at);
        IsWheeling = steps != 0;
        const float moved = Input::IsRightHeld() ? Input::PointerDelta().X : 0;
        if (moved != 0) {
            IsMouseTwisting = true;
            TellMovement({.Kind = GestureKind::Twist, .Position = at, .TwistAngle = moved * MouseTwist});
        }
        if (IsMouseTwisting && !Input::IsRightHeld()) {
            IsMouseTwisting = false;
            Tell(GestureKind::TwistEnd, at);
        }
    }
};

Reader& Shared() {
    static auto& reader = *new Reader;
    return reader;
}

}  // namespace

const Gesture& Gestures::Current() { return Shared().Current; }
void Gestures::Frame() { Shared().Frame(); }
void Gestures::Clear() { Shared() = {}; }

}  // namespace engine
