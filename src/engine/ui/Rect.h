#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

class Canvas;

// Where a rectangle holds on to its parent.
enum class Anchor : std::uint8_t {
    Custom,  // where Rect::AnchorMin and Rect::AnchorMax say
    // The rectangle keeps its size:
    Center,
    TopLeft,
    Top,
    TopRight,
    Left,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    // It follows the parent's width:
    StretchTop,
    StretchMiddle,
    StretchBottom,
    // It follows the parent's height:
    StretchLeft,
    StretchCenter,
    StretchRight,
    Fill,  // it follows both
};
std::span<const std::string_view> NamesOf(Anchor);
// The point of the parent that the anchor holds, 0..1 from the lower left; the middle where the anchor stretches.
Vector2 PointOf(Anchor);

// The place and size of a UI object. Every object below a Canvas has one. x goes right, y goes up, in units of
// the canvas's reference size. Fields may be changed at any time and count from the next frame on.
//
// The rectangle sets the LocalPosition of its object. If the game then moves the object, the rectangle goes with it:
// its Position changes. Animations may also scale and turn the object, which happens about the pivot.
class Rect : public Component {
public:
    // AnchorMin and AnchorMax only count when this is Custom. They are shares of the parent's size, from its lower left
    // corner.
    engine::Anchor Anchor = engine::Anchor::Custom;
    Vector2 AnchorMin{0.5f, 0.5f};
    Vector2 AnchorMax{0.5f, 0.5f};
    // The point of the rectangle that Position places, 0..1. The object turns about it. When not given, it is PointOf
    // the anchor.
    std::optional<Vector2> Pivot;
    // The way to the pivot from the anchor point, which is AnchorMin + Pivot * (AnchorMax - AnchorMin).
    Vector2 Position;
    // The size of the rectangle. Where the rectangle stretches, this is how much larger it is than the anchored part of
    // the parent.
    Vector2 Size;

    void SetAnchors(Vector2 min, Vector2 max);
    // AnchorMin, AnchorMax and Pivot, or what the named anchor gives in their place.
    Vector2 AnchorFrom() const;
    Vector2 AnchorTo() const;
    Vector2 PivotPoint() const;

    // The size on the canvas, stretching included.
    Vector2 ActualSize() const;
    float Width() const { return ActualSize().X; }
    float Height() const { return ActualSize().Y; }
    // Changes Size so that the rectangle gets this size, whatever its anchors are.
    void SetActualSize(Vector2 size);
    // The rectangle as it lies around its pivot, which is at (0, 0).
    Rectangle LocalRectangle() const;

    // In pixels, from the lower left corner of the screen. For a turned rectangle, this is the upright box around it.
    Rectangle ScreenRectangle() const;
    // Lower left, upper left, upper right, lower right, in pixels.
    std::array<Vector2, 4> ScreenCorners() const;
    bool ContainsScreenPoint(Vector2 pixels) const;
    // Converts a point on the screen, in pixels, to units from the rectangle's pivot. ToScreen converts it back.
    Vector2 FromScreen(Vector2 pixels) const;
    Vector2 ToScreen(Vector2 local) const;

    Rect* ParentRect() const;
    // The canvas that the rectangle stands on; null outside of one.
    Canvas* GetCanvas() const;

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("Anchor", &Rect::Anchor);
        type.Field("AnchorMin", &Rect::AnchorMin);
        type.Field("AnchorMax", &Rect::AnchorMax);
        type.Field("Pivot", &Rect::Pivot);
        type.Field("Position", &Rect::Position);
        type.Field("Size", &Rect::Size);
    }

    // Moves the object to where the fields place it. If the game has moved the object, Position follows it instead.
    void Settle();

    // For layout groups: gives the rectangle this size, with its upper left corner this far from the parent's.
    void Drive(Vector2 fromTopLeft, Vector2 size);
    // The size that the rectangle would have without its layout group.
    Vector2 OwnSize() const;

private:
    friend class Canvas;
    friend class CanvasTree;
    void SettleIn(Vector2 parentSize, Vector2 parentPivot);

    engine::Canvas* _canvas = nullptr;  // when this is a canvas's root
    Vector3 _settledAt;                 // the object's LocalPosition at the end of the last SettleIn
    bool _isPlaced = false;             // whether _settledAt counts: not before the first SettleIn, nor after Drive
    bool _isDriven = false;             // a layout group has called Drive
    Vector2 _drivenSize;                // the Size that the layout group gave last
    Vector2 _ownSize;                   // the Size that the rectangle had before the layout group changed it
};

}  // namespace engine
