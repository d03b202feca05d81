#pragma once

#include <functional>
#include <string>

#include "engine/base/Math.h"

namespace engine {

// What the player did to the window, free of any library's types.
struct WindowEvent {
    enum class Kind {
        KeyDown,
        KeyUp,
        Text,  // typed text, after the keyboard layout
        PointerDown,
        PointerMove,
        PointerUp,
        Wheel,
        Resized,
        FocusGained,
        FocusLost,
        Hidden,  // minimised, or sent to the background
        Shown,
        Quit,
    };
    Kind What;
    int Key = 0;            // the key's place on the keyboard, as a USB usage number: A = 4, Return = 40, Up = 82
    bool IsRepeat = false;  // no new press: the key is still held down
    std::string Text = {};  // UTF-8
    int Pointer = 0;        // 0 is the mouse; the fingers on the screen are numbered from 1 on
    int Button = 0;         // of the mouse: 0 left, 1 middle, 2 right
    Vector2 Position = {};  // in pixels from the bottom left corner
    Vector2 Movement = {};  // of the wheel: up and right are positive
};

// The window in which the player sees the game, with its OpenGL context. The game also runs without a window
// (headless): then nothing is drawn. With SDL_VIDEODRIVER=offscreen a window opens even on a machine that has no
// display.
class Window {
public:
    struct Settings {
        std::string Title = "Skidmoor";
        int Width = 1280, Height = 720;
        bool Fullscreen = false;
        bool WaitsForScreen = true;  // one frame for each refresh of the screen
    };

    // Returns false when no window can be opened. The log then says why.
    static bool Open(const Settings& settings);
    static void Close();
    static bool IsOpen();
    // Minimised, or on another workspace: nobody sees what is drawn.
    static bool IsHidden();
    // Takes the window from the screen, as if the player had minimised it. The event `Hidden` follows soon after.
    static void Hide();
    // Waits until the player does something, but no longer than `seconds`.
    static void Rest(double seconds);

    // The size of the picture, in pixels. Pages are laid out for it even if the game runs without a window: then the
    // size is 1280 x 720, until Resize changes it.
    static Vector2 Size();
    static void Resize(int width, int height);

    // From now on `sink` gets every event.
    static void AddEventSink(std::function<void(const WindowEvent&)> sink);
    // Hands everything that happened since the last call to the sinks.
    static void PumpEvents();
    // Shows what was drawn.
    static void Swap();

    // Text events come only while somebody wants them.
    static void SetTextInput(bool wanted);
};

}  // namespace engine
