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
    int Key = 0;            // the key's place as its USB usage number: A = 4, Return = 40, Escape = 41, Up = 82
    bool IsRepeat = false;  // the key is held down
    std::string Text = {};  // UTF-8
    int Pointer = 0;        // 0 the mouse, from 1 on one for each finger
    int Button = 0;         // of the mouse: 0 left, 1 middle, 2 right
    Vector2 Position = {};  // in pixels from the bottom left corner
    Vector2 Movement = {};  // of the wheel: up and right are positive
};

// The picture that the player sees, with its OpenGL context. Without a window (headless) the game runs the
// same and nothing is drawn. SDL_VIDEODRIVER=offscreen opens one without a display.
class Window {
public:
    struct Settings {
        std::string Title = "Skidmoor";
        int Width = 1280, Height = 720;
        bool Fullscreen = false;
        bool WaitsForScreen = true;  // one frame for each refresh of the screen
    };

    // False, after one clear message, when the machine can't open one.
    static bool Open(const Settings& settings);
    static void Close();
    static bool IsOpen();
    // Minimised, or on another workspace: nobody sees what is drawn.
    static bool IsHidden();
    // Takes the window from the screen, as if the player had minimised it: the event `Hidden` comes with the next ones.
    static void Hide();
    // Rests for so many seconds, or until the player does something.
    static void Rest(double seconds);

    // In pixels. Without a window it is what Resize was given last, and 1280 x 720 before.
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
