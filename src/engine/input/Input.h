#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Key.h"
#include "engine/ui/Pointer.h"

namespace engine {

// The key with that name, such as "Escape" or "A"; Key::None for an unknown name.
Key KeyByName(std::string_view name);

enum class TouchPhase : std::uint8_t { Began, Moved, Held, Ended, Cancelled };

struct Touch {
    int Finger = 0;
    TouchPhase Phase = TouchPhase::Began;
    Vector2 Position;  // pixels from the lower left
    Vector2 Delta;     // since the last frame
    Vector2 Start;
    bool OverUi = false;  // it went down on a UI element, or while the UI was locked
};

// One thing that the player did. The window makes these; scripts and tests may too.
struct InputEvent {
    enum class Kind : std::uint8_t { Down, Move, Up, Cancel, Wheel, KeyDown, KeyUp, Text };
    Kind What = Kind::Down;
    int Finger = 0;    // 0: the left mouse button; -1: the right one; from 1 on: the fingers on the screen
    Vector2 Position;  // pixels from the lower left; for Wheel, the steps by which the wheel was turned
    engine::Key Key = engine::Key::None;
    std::string Text = {};  // UTF-8
    bool IsRepeat = false;  // a KeyDown of a key that was down already: the player only holds it
};

// What the player touches and types in this frame. UI components needn't ask: they are told (see Pointer.h).
class Input {
public:
    // Fingers on the screen, and those that left it in this frame. The left mouse button is a finger.
    static const std::vector<Touch>& Touches();
    // Where the mouse is. On a touch screen: where the first finger is, or where it left the screen.
    static Vector2 PointerPosition();
    static Vector2 PointerDelta();  // since the last frame
    // True while the right mouse button is held. This button never appears in Touches: it belongs to gestures and
    // cameras.
    static bool IsRightHeld();
    // Steps of the mouse wheel in this frame; none while the UI takes them.
    static Vector2 Wheel();

    // Keys that go down while the player writes in an InputField don't count.
    static bool WentDown(Key key);  // in this frame
    static bool IsHeld(Key key);
    static bool IsBackPressed() { return WentDown(Key::Escape); }

    // The event is read in the next frame, in order, as if the player had done it.
    static void Add(InputEvent event);
    static void AddTap(Vector2 pixels);

    // After a Lock, no touch reaches the UI until each Lock has had its Unlock.
    static void Lock();
    static void Unlock();
    // Forgets all fingers, keys and locks; between tests.
    static void Clear();

    // Reads what came in since the last frame; the world calls it.
    static void Frame();
};

}  // namespace engine
