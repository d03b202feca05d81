/*
 * Turns a finger's sideways movement into steering and rotates the picture by it; the turn is kept
 * between calls, so a released wheel swings back step by step.
 */
#include "vehicle/input/Drv_SteeringWheel.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Rect.h"

namespace vexa {

static const RegisterComponent<Drv_SteeringWheel> registered("Drv_SteeringWheel");

float Drv_SteeringWheel::Steer(std::span<const Touch> touches) {
    const Rect& rect = *Owner().Get<Rect>();
    const float radius = rect.Size.X / 2;
    // Only the start of a touch must lie on the wheel, so a finger may slide off and still hold
    // it.
    const auto holds = [&](const Touch& touch) {
        return touch.Phase != TouchPhase::Ended && touch.Phase != TouchPhase::Cancelled &&
               Length(rect.FromScreen(touch.Start)) <= radius;
    };
    const auto hand = std::ranges::find_if(touches, holds);
    _isHeld = hand != touches.end();
    if (_isHeld) {
        const float moved = rect.FromScreen(hand->Position).X - rect.FromScreen(hand->Start).X;
        _turn = std::clamp(moved / Lock, -1.0f, 1.0f);  // `Lock` is the way to full left or right
    } else {
        const float largestStep = ReturnPerSecond * Time::Delta();
        // The last step ends at exactly 0.
        _turn -= std::clamp(_turn, -largestStep, largestStep);  // swings back to the middle
    }
    if (Picture) Picture->SetLocalRotation(Quaternion::Euler({0, 0, -_turn * LargestAngle}));
    return _turn;
}

}  // namespace vexa
