#include "engine/graphics/Window.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "engine/base/Log.h"

namespace engine {

static SDL_Window* window = nullptr;
static SDL_GLContext context = nullptr;
static bool isOpen = false;
static bool isOffscreen = false;
static bool isHidden = false;
static GLsync lastFrame = nullptr;  // signalled when the driver has drawn the last frame
static int width = 1280, height = 720;
static std::vector<std::function<void(const WindowEvent&)>> sinks;

static void ReadSize() {
    SDL_GL_GetDrawableSize(window, &width, &height);
    // Some offscreen drivers don't know the size that they draw.
    if (width <= 0 || height <= 0) SDL_GetWindowSize(window, &width, &height);
}

static bool OpenWith(int profile, int minorVersion, const Window::Settings& settings, Uint32 flags) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minorVersion);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, profile);
    if (window) SDL_DestroyWindow(window);
    window = SDL_CreateWindow(settings.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, settings.Width,
                              settings.Height, flags);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    return context;
}

// Small machines have only OpenGL ES, which is tried last.
static bool MakeWindow(const Window::Settings& settings) {
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (settings.Fullscreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    return OpenWith(SDL_GL_CONTEXT_PROFILE_CORE, 3, settings, flags) ||
           OpenWith(SDL_GL_CONTEXT_PROFILE_ES, 0, settings, flags);
}

bool Window::Open(const Settings& settings) {
    const auto fail = [] {
        LogError(std::string("No window could be opened: ") + SDL_GetError());
        if (window) SDL_DestroyWindow(window);
        window = nullptr;
        return false;
    };
    // Without this hint, each touch of a finger would come as a mouse event, too.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
    if (!SDL_WasInit(SDL_INIT_VIDEO)) {
        if (SDL_Init(SDL_INIT_VIDEO) != 0) return fail();
        // Keeps the graphics driver loaded when a window is destroyed, so that the next one opens at once.
        SDL_GL_LoadLibrary(nullptr);
    }
    isOffscreen = SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
    // Without a display, the window library draws where nobody looks instead of giving up. That is right
    // only if SDL_VIDEODRIVER asks for it.
    if (isOffscreen && !std::getenv("SDL_VIDEODRIVER")) {
        LogError("There is no display to play on. Start the game on a desktop.");
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    if (window) {  // hidden by Close
        SDL_SetWindowFullscreen(window, settings.Fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        SDL_SetWindowSize(window, settings.Width, settings.Height);
        SDL_ShowWindow(window);
    } else if (!MakeWindow(settings)) {
        return fail();
    }
    SDL_GL_SetSwapInterval(settings.WaitsForScreen ? 1 : 0);
    SDL_StopTextInput();
    ReadSize();
    isOpen = true;
    return true;
}

// The window is only hidden: everything that was sent to the graphics card can be used when it opens again.
void Window::Close() {
    Hide();
    isOpen = isHidden = false;
}

bool Window::IsOpen() { return isOpen; }

bool Window::IsHidden() { return isOpen && isHidden; }

void Window::Hide() {
    if (isOpen) SDL_HideWindow(window);
}

void Window::Rest(double seconds) {
    // Without a desktop no events come, and the library would look for them a thousand times a second.
    if (isOffscreen)
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    else
        SDL_WaitEventTimeout(nullptr, static_cast<int>(seconds * 1000));
}

Vector2 Window::Size() { return {static_cast<float>(width), static_cast<float>(height)}; }

void Window::Resize(int newWidth, int newHeight) {
    if (!isOpen) {
        width = newWidth;
        height = newHeight;
        return;
    }
    SDL_SetWindowSize(window, newWidth, newHeight);
    ReadSize();
}

void Window::AddEventSink(std::function<void(const WindowEvent&)> sink) { sinks.push_back(std::move(sink)); }

static void Send(const WindowEvent& event) {
    for (const auto& sink : sinks) sink(event);
}

// Turns a position of the mouse into pixels from the bottom left corner. The library counts from the top left corner,
// in units that can be larger than pixels.
static Vector2 FromMouse(int x, int y) {
    int windowWidth = 1, windowHeight = 1;
    SDL_GetWindowSize(window, &windowWidth, &windowHeight);
    const float scale = static_cast<float>(width) / static_cast<float>(std::max(windowWidth, 1));
    return {static_cast<float>(x) * scale, static_cast<float>(height) - static_cast<float>(y) * scale};
}

// Returns the finger's number. A finger keeps its number until it lifts. A new finger takes the lowest free number,
// from 1 on.
static int FingerNumber(SDL_FingerID finger, bool lifts) {
    static std::vector<std::optional<SDL_FingerID>> fingers;  // by number; `none` where a number is free
    const std::optional<SDL_FingerID> none;
    auto own = std::ranges::find(fingers, std::optional(finger));
    if (own == fingers.end()) own = std::ranges::find(fingers, none);
    if (own == fingers.end()) own = fingers.insert(own, none);
    *own = lifts ? none : finger;
    return static_cast<int>(own - fingers.begin()) + 1;
}

static int MouseButton(int button) { return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_MIDDLE ? 1 : 2; }

static void SendWindowChange(const SDL_WindowEvent& change) {
    using Kind = WindowEvent::Kind;
    switch (change.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            ReadSize();
            return Send({.What = Kind::Resized});
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return Send({.What = Kind::FocusGained});
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return Send({.What = Kind::FocusLost});
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN: {
            // Some desktops report one change with two events. Only the first of them is passed on.
            const bool wasHidden = isHidden;
            isHidden = (SDL_GetWindowFlags(window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) != 0;
            if (isHidden != wasHidden) Send({.What = isHidden ? Kind::Hidden : Kind::Shown});
            return;
        }
        default:
            return;
    }
}

void Window::PumpEvents() {
    if (!isOpen) return;
    using Kind = WindowEvent::Kind;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                Send({.What = Kind::Quit});
                break;
            case SDL_WINDOWEVENT:
                SendWindowChange(event.window);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                Send({.What = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp,
                      .Key = event.key.keysym.scancode,
                      .IsRepeat = event.key.repeat != 0});
                break;
            case SDL_TEXTINPUT:
                Send({.What = Kind::Text, .Text = event.text.text});
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                Send({.What = event.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerDown : Kind::PointerUp,
                      .Button = MouseButton(event.button.button),
                      .Position = FromMouse(event.button.x, event.button.y)});
                break;
            case SDL_MOUSEMOTION:
                Send({.What = Kind::PointerMove, .Position = FromMouse(event.motion.x, event.motion.y)});
                break;
            case SDL_MOUSEWHEEL:
                Send({.What = Kind::Wheel, .Movement = {event.wheel.preciseX, event.wheel.preciseY}});
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP: {
                const bool lifts = event.type == SDL_FINGERUP;
                const Vector2 at{event.tfinger.x, 1 - event.tfinger.y};
                Send({.What = event.type == SDL_FINGERDOWN ? Kind::PointerDown
                              : lifts                      ? Kind::PointerUp
                                                           : Kind::PointerMove,
                      .Pointer = FingerNumber(event.tfinger.fingerId, lifts),
                      .Position = at * Size()});
                break;
            }
            default:
                break;
        }
    }
}

// Without a screen, a swap doesn't send a frame's drawings to the driver. So they are sent here. Then the game waits
// until the driver has drawn the frame before, so that no more than two frames pile up.
static void WaitForDriver() {
    const GLsync thisFrame = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    glFlush();
    if (lastFrame) {
        glClientWaitSync(lastFrame, 0, 1'000'000'000);  // nanoseconds
        glDeleteSync(lastFrame);
    }
    lastFrame = thisFrame;
}

void Window::Swap() {
    if (!isOpen) return;
    SDL_GL_SwapWindow(window);
    if (isOffscreen) WaitForDriver();
}

void Window::SetTextInput(bool wanted) {
    if (!isOpen) return;
    if (wanted)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

}  // namespace engine
