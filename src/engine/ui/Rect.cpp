#include "engine/ui/Rect.h"

#include <algorithm>

#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"

namespace engine {

static RegisterComponent<Rect> registered("Rect");

std::span<const std::string_view> NamesOf(Anchor) {
    static constexpr std::string_view names[] = {
        "Custom",        "Center",      "TopLeft",       "Top",          "TopRight",   "Left",
        "Right",         "BottomLeft",  "Bottom",        "BottomRight",  "StretchTop", "StretchMiddle",
        "StretchBottom", "StretchLeft", "StretchCenter", "StretchRight", "Fill"};
    return names;
}

// The values that each named anchor gives in place of AnchorMin and AnchorMax. Custom gives none: its row only says
// where the pivot is when the rectangle has no Pivot of its own.
static constexpr struct {
    Vector2 From, To;
} Anchors[] = {
    {{0.5f, 0.5f}, {0.5f, 0.5f}},  // Custom
    {{0.5f, 0.5f}, {0.5f, 0.5f}},  // Center
    {{0, 1}, {0, 1}},              // TopLeft
    {{0.5f, 1}, {0.5f, 1}},        // Top
    {{1, 1}, {1, 1}},              // TopRight
    {{0, 0.5f}, {0, 0.5f}},        // Left
    {{1, 0.5f}, {1, 0.5f}},        // Right
    {{0, 0}, {0, 0}},              // BottomLeft
    {{0.5f, 0}, {0.5f, 0}},        // Bottom
    {{1, 0}, {1, 0}},              // BottomRight
    {{0, 1}, {1, 1}},              // StretchTop
    {{0, 0.5f}, {1, 0.5f}},        // StretchMiddle
    {{0, 0}, {1, 0}},              // StretchBottom
    {{0, 0}, {0, 1}},              // StretchLeft
    {{0.5f, 0}, {0.5f, 1}},        // StretchCenter
    {{1, 0}, {1, 1}},              // StretchRight
    {{0, 0}, {1, 1}},              // Fill
};

Vector2 PointOf(Anchor anchor) {
    const auto& [from, to] = Anchors[static_cast<int>(anchor)];
    return (from + to) * 0.5f;
}

void Rect::SetAnchors(Vector2 min, Vector2 max) {
    // The pivot stays where it is. If it came from the named anchor so far, it gets a value of its own now.
    Pivot = PivotPoint();
    Anchor = engine::Anchor::Custom;
    AnchorMin = min;
    AnchorMax = max;
}

Vector2 Rect::AnchorFrom() const {
    return Anchor == engine::Anchor::Custom ? AnchorMin : Anchors[static_cast<int>(Anchor)].From;
}

Vector2 Rect::AnchorTo() const {
    return Anchor == engine::Anchor::Custom ? AnchorMax : Anchors[static_cast<int>(Anchor)].To;
}

Vector2 Rect::PivotPoint() const { return Pivot ? *Pivot : PointOf(Anchor); }

Rect* Rect::ParentRect() const {
    const Object* parent = Owner().Parent();
    return parent ? parent->Get<Rect>() : nullptr;
}

Canvas* Rect::GetCanvas() const { return Owner().GetInParents<Canvas>(); }

Vector2 Rect::ActualSize() const {
    if (_canvas) return _canvas->UnitSize();  // this is the canvas's root, which fills the canvas
    const Vector2 stretch = AnchorTo() - AnchorFrom();
    if (stretch == Vector2{}) return Size;
    const Rect* parent = ParentRect();
    return parent ? Size + parent->ActualSize() * stretch : Size;
}

// Where the rectangle stretches, its actual size is Size plus a share of the parent's size. That share stays the same,
// so Size changes by as much as the actual size.
void Rect::SetActualSize(Vector2 size) { Size = Size + size - ActualSize(); }

Rectangle Rect::LocalRectangle() const {
    const Vector2 size = ActualSize(), corner = -(PivotPoint() * size);
    return {corner.X, corner.Y, size.X, size.Y};
}

std::array<Vector2, 4> Rect::ScreenCorners() const {
    const Rectangle local = LocalRectangle();
    return {ToScreen({local.X, local.Y}), ToScreen({local.X, local.Y + local.Height}),
            ToScreen({local.X + local.Width, local.Y + local.Height}), ToScreen({local.X + local.Width, local.Y})};
}

Rectangle Rect::ScreenRectangle() const {
    const std::array<Vector2, 4> corners = ScreenCorners();
    const auto [left, right] = std::minmax({corners[0].X, corners[1].X, corners[2].X, corners[3].X});
    const auto [bottom, top] = std::minmax({corners[0].Y, corners[1].Y, corners[2].Y, corners[3].Y});
    return {left, bottom, right - left, top - bottom};
}

bool Rect::ContainsScreenPoint(Vector2 pixels) const { return LocalRectangle().Contains(FromScreen(pixels)); }

// Settles the rectangle and all rectangles that it lies in, the outermost first. Then their objects' places are up to
// date, also when a rectangle was changed in this frame.
static void SettleUp(Rect& rect) {
    if (Rect* parent = rect.ParentRect()) SettleUp(*parent);
    rect.Settle();
}

Vector2 Rect::FromScreen(Vector2 pixels) const {
    SettleUp(const_cast<Rect&>(*this));
    // The inverse of ToScreen, from the two axes of the object's world matrix.
    const Matrix4& m = Owner().World();
    const Vector2 p = pixels - Vector2{m.M[3].X, m.M[3].Y};
    const float determinant = m.M[0].X * m.M[1].Y - m.M[1].X * m.M[0].Y;
    if (std::abs(determinant) < 1e-9f) return {1e9f, 1e9f};  // scaled to nothing: no pixel lies inside
    return {(p.X * m.M[1].Y - p.Y * m.M[1].X) / determinant, (p.Y * m.M[0].X - p.X * m.M[0].Y) / determinant};
}

Vector2 Rect::ToScreen(Vector2 local) const {
    SettleUp(const_cast<Rect&>(*this));
    const Vector3 point = Owner().ToWorld({local.X, local.Y, 0});
    return {point.X, point.Y};
}

void Rect::OnCreated() { Settle(); }

void Rect::Settle() {
    if (_canvas) return _canvas->PlaceRoot();
    if (const Rect* parent = ParentRect()) SettleIn(parent->ActualSize(), parent->PivotPoint());
}

void Rect::SettleIn(Vector2 parentSize, Vector2 parentPivot) {
    const Vector2 from = AnchorFrom(), to = AnchorTo();
    // The anchor point, as seen from the parent's pivot.
    const Vector2 anchor = (from + PivotPoint() * (to - from) - parentPivot) * parentSize;
    const Vector3 found = Owner().LocalPosition();
    const bool wasObjectMoved = _isPlaced && !(found == _settledAt);
    if (wasObjectMoved) {
        // The game has moved the object since the last call: the rectangle goes with the object.
        Position = Vector2{found.X, found.Y} - anchor;
        _settledAt = found;
    } else {
        // The object goes to where the rectangle's fields place it.
        _settledAt = {anchor.X + Position.X, anchor.Y + Position.Y, found.Z};
        Owner().SetLocalPosition(_settledAt);
    }
    _isPlaced = true;
}

// A layout group "drives" the rectangles that it arranges: it writes its own value into their Size. The value from
// before is kept in _ownSize. When Size is no longer the group's value, the game has changed it, and the rectangle's
// own size is what the game has set.
Vector2 Rect::OwnSize() const {
    const bool isSizeOfGroup = _isDriven && Size == _drivenSize;
    return isSizeOfGroup ? _ownSize : Size;
}

void Rect::Drive(Vector2 fromTopLeft, Vector2 size) {
    _ownSize = OwnSize();
    constexpr Vector2 upperLeft{0, 1};
    const bool isAtUpperLeft = Anchor == engine::Anchor::Custom && AnchorMin == upperLeft && AnchorMax == upperLeft;
    if (!isAtUpperLeft) SetAnchors(upperLeft, upperLeft);
    const Vector2 pivot = PivotPoint();
    Size = _drivenSize = size;
    _isDriven = true;
    Position = {fromTopLeft.X + pivot.X * size.X, -fromTopLeft.Y - (1 - pivot.Y) * size.Y};
    // The next SettleIn brings the object to this Position, even if the game has moved the object elsewhere.
    _isPlaced = false;
}

}  // namespace engine
