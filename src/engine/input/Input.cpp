#include "engine/input/Input.h"

#include <algorithm>
#include <array>
#include <deque>

#include "engine/base/Recycled.h"
#include "engine/graphics/Window.h"
#include "engine/input/Gestures.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/Object.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/text/InputField.h"

namespace engine {

// In events the right mouse button has this number, as if it were a finger. But it never becomes one of the Touches.
static constexpr int RightButton = -1;

static constexpr std::string_view KeyNames[] = {
    // clang-format off
    "None", "A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "O", "P", "Q", "R", "S", "T", "U",
    "V", "W", "X", "Y", "Z", "0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "F1", "F2", "F3", "F4", "F5", "F6",
    "F7", "F8", "F9", "F10", "F11", "F12", "Escape", "Return", "Space", "Backspace", "Delete", "Tab", "Left",
    "Right", "Up", "Down", "Home", "End", "PageUp", "PageDown", "LeftShift", "RightShift", "LeftControl",
    "RightControl", "LeftAlt", "RightAlt", "Minus", "Equals", "Comma", "Period", "Slash", "Semicolon", "Quote",
    "LeftBracket", "RightBracket", "Backslash", "Backquote"
    // clang-format on
};
static constexpr std::size_t KeyCount = static_cast<std::size_t>(Key::Count);
static_assert(std::size(KeyNames) == KeyCount);

Key KeyByName(std::string_view name) {
    const auto found = std::find(std::begin(KeyNames), std::end(KeyNames), name);
    return found == std::end(KeyNames) ? Key::None : static_cast<Key>(found - std::begin(KeyNames));
}

// The window's events name keys by their USB usage numbers. 88 is the Enter key of the number pad, and 270 is a phone's
// back key.
static Key KeyByUsage(int usage) {
    static constexpr struct {
        int Usage;
        engine::Key Key;
    } keys[] = {{39, Key::Num0},        {40, Key::Return},       {41, Key::Escape},        {42, Key::Backspace},
                {43, Key::Tab},         {44, Key::Space},        {45, Key::Minus},         {46, Key::Equals},
                {47, Key::LeftBracket}, {48, Key::RightBracket}, {49, Key::Backslash},     {51, Key::Semicolon},
                {52, Key::Quote},       {53, Key::Backquote},    {54, Key::Comma},         {55, Key::Period},
                {56, Key::Slash},       {74, Key::Home},         {75, Key::PageUp},        {76, Key::Delete},
                {77, Key::End},         {78, Key::PageDown},     {79, Key::Right},         {80, Key::Left},
                {81, Key::Down},        {82, Key::Up},           {88, Key::Return},        {224, Key::LeftControl},
                {225, Key::LeftShift},  {226, Key::LeftAlt},     {228, Key::RightControl}, {229, Key::RightShift},
                {230, Key::RightAlt},   {270, Key::Escape}};
    // The usage numbers of the letters follow each other in the order of Key. So do those of the digits from 1 to 9,
    // and those of the function keys.
    const auto inRow = [usage](int firstUsage, engine::Key firstKey) {
        return static_cast<engine::Key>(static_cast<int>(firstKey) + usage - firstUsage);
    };
    if (usage >= 4 && usage <= 29) return inRow(4, Key::A);
    if (usage >= 30 && usage <= 38) return inRow(30, Key::Num1);
    if (usage >= 58 && usage <= 69) return inRow(58, Key::F1);
    for (const auto& entry : keys)
        if (entry.Usage == usage) return entry.Key;
    return Key::None;
}

namespace {

// A finger on the screen, or the left mouse button while it is held.
struct Finger {
    engine::Touch Touch;
    Ref<Graphic> Hit;     // the UI element on which it went down
    Ref<Object> Pressed;  // the button or the like that it holds down
    Ref<Object> Dragged;  // what moves with it
};

}  // namespace

// Reads the waiting events once in each frame, and tells the UI of them. What a finger does goes to the element that it
// hit, or to the nearest object above that wants it: a finger on a button's picture presses the button.
class InputReader {
public:
    static InputReader& Instance() {
        static auto& reader = *new InputReader;
        return reader;
    }

    std::pmr::deque<InputEvent> Queue{RecycledMemory()};
    int Locks = 0;  // above 0, no touch reaches the UI

    void Frame() {
        ForgetLastFrame();
        const Vector2 before = _pointer;
        // Code that hears of an event may add others, which wait for the next frame, or clear the queue.
        std::size_t eventsLeft = Queue.size();
        while (eventsLeft-- > 0 && !Queue.empty() && !MustWait(Queue.front())) {
            const InputEvent event = std::move(Queue.front());
            Queue.pop_front();
            Read(event);
        }
        _pointerDelta = _pointer - before;
        _touches.clear();
        for (const Finger& finger : _fingers) _touches.push_back(finger.Touch);
    }

    void Clear() { *this = InputReader(); }

    const std::vector<engine::Touch>& Touches() const { return _touches; }
    Vector2 Pointer() const { return _pointer; }
    Vector2 PointerDelta() const { return _pointerDelta; }
    bool IsRightHeld() const { return _isRightHeld; }
    Vector2 Wheel() const { return _wheel; }
    bool WentDown(Key key) const { return _newKeys[static_cast<std::size_t>(key)]; }
    bool IsHeld(Key key) const { return _heldKeys[static_cast<std::size_t>(key)]; }

private:
    static bool HasEnded(const engine::Touch& touch) {
        return touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled;
    }

    void ForgetLastFrame() {
        _newKeys.fill(false);
        _wheel = {};
        std::erase_if(_fingers, [](const Finger& finger) { return HasEnded(finger.Touch); });
        for (Finger& finger : _fingers) {
            finger.Touch.Phase = TouchPhase::Held;
            finger.Touch.Delta = {};
        }
    }

    // The finger of that number that is down; null when there is none.
    Finger* Find(int number) {
        for (Finger& finger : _fingers)
            if (finger.Touch.Finger == number && !HasEnded(finger.Touch)) return &finger;
        return nullptr;
    }

    // A finger that goes down and up within one frame is seen all the same: its going up waits for the next frame, and
    // so does all that came after it.
    bool MustWait(const InputEvent& event) {
        if (event.What != InputEvent::Kind::Up && event.What != InputEvent::Kind::Cancel) return false;
        const Finger* finger = Find(event.Finger);
        return finger && finger->Touch.Phase == TouchPhase::Began;
    }

    void Read(const InputEvent& event) {
        using Kind = InputEvent::Kind;
        const bool isButton = event.What == Kind::Down || event.What == Kind::Up || event.What == Kind::Cancel;
        if (isButton && event.Finger == RightButton) {
            _pointer = event.Position;
            _isRightHeld = event.What == Kind::Down;
            return;
        }
        switch (event.What) {
            case Kind::Down:
                return Press(event);
            case Kind::Move:
                return Move(event);
            case Kind::Up:
            case Kind::Cancel:
                return Release(event);
            case Kind::Wheel: {
                const Vector2 steps = event.Position;  // an event of the wheel carries its steps in Position
                return TurnWheel(steps);
            }
            case Kind::KeyDown:
                return PressKey(event);
            case Kind::KeyUp:
                _heldKeys[static_cast<std::size_t>(event.Key)] = false;
                return;
            case Kind::Text:
                if (InputField* field = InputField::Focused()) field->Type(event.Text);
                return;
        }
    }

    // The UI element at that place of the screen; null when there is none, or while the UI is locked.
    Graphic* HitTest(Vector2 pixels) const { return Locks > 0 ? nullptr : Canvas::HitTest(pixels); }

    // The hit element's object, or the nearest one above, with a component that wants what the finger does.
    template <class Wants>
    static Object* Nearest(const Graphic* hit, Wants wants) {
        for (Object* at = hit ? &hit->Owner() : nullptr; at; at = at->Parent())
            for (Component* component : at->Components()) {
                const auto* target = dynamic_cast<const PointerTarget*>(component);
                if (target && component->Enabled() && wants(*target)) return at;
            }
        return nullptr;
    }

    static bool WantsPresses(const PointerTarget& target) { return target.WantsPresses(); }
    static bool WantsWheel(const PointerTarget& target) { return target.WantsWheel(); }

    // Calls each component of the object that answers to touches. One of them may destroy the others.
    template <class Call>
    static void Tell(Object* object, Call call) {
        if (!object) return;
        std::vector<Ref<Component>> components;
        for (Component* component : object->Components())
            if (component->Enabled() && dynamic_cast<PointerTarget*>(component)) components.emplace_back(component);
        for (const Ref<Component>& component : components)
            if (component) Guarded(*component, [&](Component& target) { call(dynamic_cast<PointerTarget&>(target)); });
    }

    // Calls only those of the object's components for which `wants` is true.
    template <class Wants, class Call>
    static void Tell(Object* object, Wants wants, Call call) {
        Tell(object, [&](PointerTarget& target) {
            if (wants(target)) call(target);
        });
    }

    static PointerEvent EventFor(const Finger& finger) {
        return {finger.Touch.Finger, finger.Touch.Position, finger.Touch.Delta, finger.Touch.Start, finger.Hit};
    }

    // The pointer follows the mouse, whose number is 0, or the first of the fingers that are down.
    void MovePointer(const Finger& moved) {
        const auto first = std::ranges::find_if_not(_fingers, HasEnded, &Finger::Touch);
        if (moved.Touch.Finger == 0 || &moved == &*first) _pointer = moved.Touch.Position;
    }

    void Press(const InputEvent& event) {
        if (Find(event.Finger)) return;
        Finger finger;
        finger.Touch = {event.Finger, TouchPhase::Began, event.Position, {}, event.Position, false};
        finger.Hit = HitTest(event.Position);
        // A finger on the UI makes no gesture. While the UI is locked, no finger makes one, wherever it goes down.
        finger.Touch.OverUi = finger.Hit || Locks > 0;
        finger.Pressed = Nearest(finger.Hit, WantsPresses);
        _fingers.push_back(finger);
        MovePointer(_fingers.back());

        InputField* writing = InputField::Focused();
        if (writing && finger.Pressed != &writing->Owner()) writing->Unfocus();
        const PointerEvent pointerEvent = EventFor(finger);
        std::vector<Ref<Object>> touched;  // the element's object and all above it
        for (Object* at = finger.Hit ? &finger.Hit->Owner() : nullptr; at; at = at->Parent()) touched.emplace_back(at);
        for (const Ref<Object>& at : touched) Tell(at, [&](PointerTarget& target) { target.OnTouched(pointerEvent); });
        Tell(finger.Pressed, WantsPresses, [&](PointerTarget& target) { target.OnPointerDown(pointerEvent); });
    }

    void Move(const InputEvent& event) {
        Finger* finger = Find(event.Finger);
        if (!finger) {  // the mouse moves, and its left button isn't held
            _pointer = event.Position;
            return Hover();
        }
        engine::Touch& touch = finger->Touch;
        const Vector2 step = event.Position - touch.Position;
        touch.Delta += step;
        touch.Position = event.Position;
        MovePointer(*finger);
        if (touch.Phase != TouchPhase::Began) touch.Phase = TouchPhase::Moved;

        PointerEvent pointerEvent = EventFor(*finger);
        pointerEvent.Delta = step;
        const bool isFarEnough = Distance(touch.Position, touch.Start) >= ShortestDrag * Canvas::ScreenSize().Y;
        if (finger->Dragged)
            Tell(finger->Dragged, [&](PointerTarget& target) { target.OnDrag(pointerEvent); });
        else if (isFarEnough)
            BeginDrag(*finger, pointerEvent);
    }

    // Nothing happens when nothing under the finger can be dragged that way.
    static void BeginDrag(Finger& finger, const PointerEvent& pointerEvent) {
        const Vector2 way = pointerEvent.Position - pointerEvent.Start;
        const auto wantsDrag = [way](const PointerTarget& target) { return target.WantsDrag(way); };
        const Ref<Object> dragged = Nearest(finger.Hit, wantsDrag);
        if (!dragged) return;
        finger.Dragged = dragged;
        // A finger that scrolls a list no longer presses the button on which it went down. The button comes up again
        // without a click.
        if (finger.Pressed != dragged) {
            const Ref<Object> released = finger.Pressed;
            finger.Pressed = nullptr;
            Tell(released, WantsPresses, [&](PointerTarget& target) { target.OnPointerUp(pointerEvent); });
        }
        Tell(dragged, wantsDrag, [&](PointerTarget& target) { target.OnDragBegin(pointerEvent); });
    }

    void Release(const InputEvent& event) {
        Finger* finger = Find(event.Finger);
        if (!finger) return;
        const bool isCancelled = event.What == InputEvent::Kind::Cancel;
        if (!isCancelled) finger->Touch.Position = event.Position;
        finger->Touch.Phase = isCancelled ? TouchPhase::Cancelled : TouchPhase::Ended;

        const PointerEvent pointerEvent = EventFor(*finger);
        const Ref<Object> pressed = finger->Pressed, dragged = finger->Dragged;
        const bool mayClick = pressed && !dragged && !isCancelled;
        // The finger must still be on the button when it goes up.
        const bool clicks = mayClick && Nearest(HitTest(pointerEvent.Position), WantsPresses) == pressed;
        Tell(dragged, [&](PointerTarget& target) { target.OnDragEnd(pointerEvent); });
        Tell(pressed, WantsPresses, [&](PointerTarget& target) { target.OnPointerUp(pointerEvent); });
        if (clicks) Tell(pressed, WantsPresses, [&](PointerTarget& target) { target.OnPointerClick(pointerEvent); });
    }

    void Hover() {
        const Ref<Object> over = Nearest(HitTest(_pointer), WantsPresses);
        if (over == _hovered) return;
        Tell(_hovered, [](PointerTarget& target) { target.OnHover(false); });
        _hovered = over;
        Tell(_hovered, [](PointerTarget& target) { target.OnHover(true); });
    }

    void TurnWheel(Vector2 steps) {
        Graphic* hit = HitTest(_pointer);
        Object* scrolled = Nearest(hit, WantsWheel);
        if (!scrolled) {
            _wheel += steps;
            return;
        }
        const PointerEvent pointerEvent{0, _pointer, {}, _pointer, hit};
        Tell(scrolled, WantsWheel, [&](PointerTarget& target) { target.OnWheel(pointerEvent, steps); });
    }

    void PressKey(const InputEvent& event) {
        if (InputField* field = InputField::Focused()) return field->Press(event.Key);
        if (event.IsRepeat || event.Key == Key::None) return;
        _newKeys[static_cast<std::size_t>(event.Key)] = true;
        _heldKeys[static_cast<std::size_t>(event.Key)] = true;
    }

    std::vector<Finger> _fingers;
    std::vector<engine::Touch> _touches;  // what the game gets to know of the fingers
    std::array<bool, KeyCount> _newKeys{}, _heldKeys{};
    Vector2 _pointer, _pointerDelta, _wheel;
    bool _isRightHeld = false;
    Ref<Object> _hovered;  // the button or the like that the mouse is over
};

const std::vector<Touch>& Input::Touches() { return InputReader::Instance().Touches(); }
Vector2 Input::PointerPosition() { return InputReader::Instance().Pointer(); }
Vector2 Input::PointerDelta() { return InputReader::Instance().PointerDelta(); }
bool Input::IsRightHeld() { return InputReader::Instance().IsRightHeld(); }
Vector2 Input::Wheel() { return InputReader::Instance().Wheel(); }
bool Input::WentDown(Key key) { return InputReader::Instance().WentDown(key); }
bool Input::IsHeld(Key key) { return InputReader::Instance().IsHeld(key); }

void Input::Add(InputEvent event) { InputReader::Instance().Queue.push_back(std::move(event)); }

void Input::AddTap(Vector2 pixels) {
    Add({.What = InputEvent::Kind::Down, .Position = pixels});
    Add({.What = InputEvent::Kind::Up, .Position = pixels});
}

void Input::Lock() { ++InputReader::Instance().Locks; }
void Input::Unlock() { InputReader::Instance().Locks = std::max(0, InputReader::Instance().Locks - 1); }
void Input::Clear() {
    InputReader::Instance().Clear();
    Gestures::Clear();
}
void Input::Frame() {
    InputReader::Instance().Frame();
    Gestures::Frame();
}

// Turns the window's event into an InputEvent.
static void TakeWindowEvent(const WindowEvent& event) {
    using From = WindowEvent::Kind;
    using To = InputEvent::Kind;
    static constexpr struct {
        From Window;
        To Input;
    } kinds[] = {{From::PointerDown, To::Down}, {From::PointerMove, To::Move}, {From::PointerUp, To::Up},
                 {From::Wheel, To::Wheel},      {From::KeyDown, To::KeyDown},  {From::KeyUp, To::KeyUp},
                 {From::Text, To::Text}};
    const bool isMouseButton = event.Pointer == 0 && (event.What == From::PointerDown || event.What == From::PointerUp);
    const bool isMiddle = isMouseButton && event.Button == 1, isRight = isMouseButton && event.Button == 2;
    if (isMiddle) return;  // it does nothing
    const int finger = isRight ? RightButton : event.Pointer;
    const Vector2 position = event.What == From::Wheel ? event.Movement : event.Position;
    for (const auto& [window, input] : kinds) {
        if (window != event.What) continue;
        Input::Add({input, finger, position, KeyByUsage(event.Key), event.Text, event.IsRepeat});
    }
}

// Takes the window's events from the program's start on.
static const bool listens = [] {
    Window::AddEventSink(TakeWindowEvent);
    return true;
}();

}  // namespace engine
