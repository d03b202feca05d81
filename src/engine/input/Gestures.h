#pragma once

#include <cstdint>

#include "engine/base/Math.h"

namespace engine {

// How far a finger must move before a drag begins, as a fraction of the screen's height. A shorter movement may be mere
// trembling.
inline constexpr float ShortestDrag = 0.014f;

enum class GestureKind : std::uint8_t {
    None,
    TouchDown,
    Tap,
    DoubleTap,
    LongTap,
    DragStart,
    Drag,
    DragEnd,
    Pinch,
    PinchEnd,
    Twist,
    TwistEnd,
    Cancel,
};

struct Gesture {
    GestureKind Kind = GestureKind::None;
    Vector2 Position = {};  // of the finger, or between two of them, in pixels from the lower left
    Vector2 Delta = {};     // since the last frame
    float PinchDelta = 0;   // how much further the fingers are apart than in the last frame, in pixels
    float TwistAngle = 0;   // degrees since the last frame, counter-clockwise
};

// What fingers do on the picture, outside of buttons and the like: one gesture in each frame. With a mouse, the wheel
// pinches and the right button twists.
class Gestures {
public:
    static const Gesture& Current();
    // Reads the fingers of this frame; Input calls it.
    static void Frame();
    static void Clear();  // forgets a gesture that has begun
};

}  // namespace engine
