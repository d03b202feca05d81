#pragma once

#include "engine/base/Math.h"

namespace engine {

class Graphic;

// What a finger, or the mouse as a finger, does to the UI.
struct PointerEvent {
    int Finger = 0;
    Vector2 Position;  // pixels from the lower left
    Vector2 Delta;     // since the last event of this finger
    Vector2 Start;     // where the finger went down
    Graphic* Hit = nullptr;
};

// Components that answer to touches inherit this beside Component. A touch goes to the touched element's object
// or the nearest one above it that wants that kind of touch.
class PointerTarget {
public:
    virtual ~PointerTarget() = default;

    // A finger went down on this object or anything that stands on it. Unlike the calls below, this one goes to the
    // touched element's object and to all objects above it.
    virtual void OnTouched(const PointerEvent&) {}

    virtual bool WantsPresses() const { return false; }
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}
    // Released where it went down, without a drag in between.
    virtual void OnPointerClick(const PointerEvent&) {}
    // The mouse has come over the object, or has left it.
    virtual void OnHover(bool isOver) {}

    // Asked as soon as the finger has moved far enough to show its direction.
    virtual bool WantsDrag(Vector2 direction) const { return false; }
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}

    virtual bool WantsWheel() const { return false; }
    // `steps` of the mouse wheel: up (away from the user) and to the right are positive.
    virtual void OnWheel(const PointerEvent&, Vector2 steps) {}
};

}  // namespace engine
