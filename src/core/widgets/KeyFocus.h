#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/ui/Key.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selectable.h"

namespace vexa {

// Lets the player use all pages by keys alone. The first press of an arrow or of Return shows a mark on a control. Then
// arrows move the mark, and Return presses the marked control, just as a finger would. A touch hides the mark again.
class KeyFocus : public Component {
public:
    // Made on first use, when the game starts; it outlives scenes.
    static KeyFocus& Instance();
    // While `driver` is active, the keys drive a car and move no mark.
    static void LeaveKeysTo(Component& driver);

    // What Return would press; null while no mark is shown.
    Selectable* Marked() const { return _isShown ? _marked.Get() : nullptr; }

    // A control that a finger can reach now.
    struct Spot {
        Selectable* Control;
        Rectangle Place;  // in pixels, without what a list cuts off
        Vector2 Point;    // where a finger would press it
    };
    static std::vector<Spot> Spots();
    // The spot to which the arrow of that direction leads from `place`; null when no control lies that way. With a
    // `list`, only the controls in that list count.
    static const Spot* NextTo(const Rectangle& place, Vector2 direction, const std::vector<Spot>& spots,
                              const ScrollView* list = nullptr);

    void OnFrame() override;
    void OnLateFrame() override;

private:
    void ReadArrows();
    void Press();
    void Move(Vector2 direction);
    void Scroll(ScrollView* list, Vector2 direction);
    void MoveOnInList();  // while a list scrolls, marks its next control as soon as that control is in sight
    void Mark(const Spot& spot, bool isChosen);
    void CheckMarked();  // finds whether the marked control can still be pressed
    void Uncover();      // scrolls the marked control's list when something lies over the control
    // Finds another control to mark when the marked one is covered or gone. `first` is the one that the player most
    // likely wants on a new page.
    void ReplaceMarked(const std::vector<Spot>& spots, const Spot& first);
    void Draw(const Rectangle& place);

    bool _isShown = false;  // the mark; arrows and Return show it, a touch hides it
    Ref<Selectable> _marked;
    Ref<Object> _markedIn;     // the marked control's parent: when the control goes, one beside it gets the mark
    Vector2 _pressPoint;       // where Return presses the marked control
    bool _isReached = false;   // whether Return can press the marked control: it is still there, and not covered
    bool _isChosen = false;    // the player moved the mark to this control; it didn't come here by itself
    double _nextCheck = 0;     // when CheckMarked looks again
    double _uncoverUntil = 0;  // until then, a list may scroll to bring out the marked control
    // Controls that were marked when another page covered them, the last one at the end.
    std::vector<Ref<Selectable>> _covered;

    Key _held = Key::None;     // the arrow that was pressed last, and that may still be held
    double _repeatsAt = 0;     // when this arrow moves the mark again, if it is still held then
    bool _isPressing = false;  // Return is held on the marked control

    Ref<ScrollView> _scrolling;  // the list that an arrow scrolls, to bring its next controls into sight
    Vector2 _scrollDirection;
    double _scrollEnds = 0;  // the time at which the list stops

    Ref<Object> _frame;  // the picture of the mark
    // Where the picture of the mark is drawn now: it glides to the marked control. Empty while no mark is drawn.
    Rectangle _drawn;
    // The middle of the picture when it was drawn last. ReplaceMarked looks for a control near this point.
    Vector2 _lastSeen;
};

}  // namespace vexa
