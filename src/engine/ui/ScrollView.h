#pragma once

#include <optional>

#include "engine/scene/Signal.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Rect.h"

namespace engine {

// Moves its content under the finger. The view is the component's own Rect; add a Mask to cut the content off.
class ScrollView : public Component, public PointerTarget {
public:
    Ref<Rect> Content;
    bool Horizontal = false;
    bool Vertical = true;
    // The content goes on moving after the finger let go.
    bool Inertia = true;
    // The bar that shows which part of the content is in view. It moves inside its parent, which stands for all of the
    // content.
    Ref<Rect> VerticalBar;
    bool Interactable = true;

    // 0..1: x from the left, y from the bottom (1 is the top).
    Vector2 NormalizedPosition() const;
    // How fast the view moves over the content, in units a second: X to the right, Y down.
    Vector2 Velocity;
    void ScrollToTop(float seconds = 0);
    void ScrollToBottom(float seconds = 0);
    // Brings a rectangle of the content into view.
    void ScrollTo(const Rect& item, float seconds = 0);
    // True when more of the content lies in that direction. {1, 0} is right and {0, 1} is up.
    bool CanScroll(Vector2 direction) const;
    struct Edges {
        float Left = 0, Bottom = 0, Right = 0, Top = 0;
        bool operator==(const Edges&) const = default;
    };
    // An edge of the view may cut through items. Tells for each edge how far these items reach beyond it, in units; 0
    // when the edge cuts through none.
    Edges Beyond() const;
    // Tells the new NormalizedPosition.
    Signal<Vector2> Changed;

    bool WantsDrag(Vector2 direction) const override;
    void OnDragBegin(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnDragEnd(const PointerEvent&) override;
    bool WantsWheel() const override { return Interactable; }
    void OnWheel(const PointerEvent&, Vector2 steps) override;
    void OnTouched(const PointerEvent&) override;
    void OnCreated() override;
    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("Content", &ScrollView::Content);
        type.Field("Horizontal", &ScrollView::Horizontal);
        type.Field("Vertical", &ScrollView::Vertical);
        type.Field("Inertia", &ScrollView::Inertia);
        type.Field("VerticalBar", &ScrollView::VerticalBar);
        type.Field("Interactable", &ScrollView::Interactable);
    }

private:
    friend class RecyclingList;
    Vector2 ViewSize() const;
    // How much larger the content is than the view: the furthest offset.
    Vector2 HiddenSize() const;
    // How far the view has gone from the content's upper left corner: X to the right, Y down, in units.
    Vector2 Offset() const;
    void SetOffset(Vector2 offset);
    // To be called when items were added or removed before the visible part of the content. `growth` is by how much the
    // content has become longer; it is negative when items were removed. The visible part stays where it is on the
    // screen, even while a finger drags it.
    void Shift(Vector2 growth);
    // Scrolls smoothly to the offset, which takes `seconds`. With 0 it jumps there at once.
    void GlideTo(Vector2 offset, float seconds);
    // Moves content that nothing holds: it glides on after a drag, or swings back from beyond its end.
    void MoveFreely(float seconds);
    void ShowBar();
    // Where the finger is in the view. As in Offset, X points to the right and Y down.
    Vector2 FingerAt(const PointerEvent& event) const;

    bool _dragged = false;
    Vector2 _heldPoint;                 // the point of the content that the finger holds: the offset plus FingerAt
    std::optional<Vector2> _wheeledTo;  // the offset to which the wheel's steps lead
    std::optional<Vector2> _last;       // the offset of the last frame
    Vector2 _hidden;                    // the HiddenSize of the last frame
};

}  // namespace engine
