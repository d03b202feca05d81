#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Time.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"

namespace engine {

static RegisterComponent<ScrollView> registered("ScrollView");

static constexpr float WheelStep = 90;        // units for each step
static constexpr float KeptSpeed = 0.07f;     // share of its speed that a view still has a second after it was let go
static constexpr float SlowestSpeed = 8;      // units a second; a slower view stops
static constexpr float ReturnSeconds = 0.1f;  // about how long a view takes to swing back from beyond its ends
static constexpr float Softness = 0.55f;      // share of a finger's way that content follows just beyond its end

void ScrollView::OnCreated() {
    // Gaps between the items must catch the finger too.
    if (Owner().Get<Graphic>()) return;
    Owner().Add<Image>().Tint.A = 0;
}

Vector2 ScrollView::ViewSize() const { return Owner().Get<Rect>()->ActualSize(); }

Vector2 ScrollView::HiddenSize() const {
    const Vector2 hidden = Content->ActualSize() - ViewSize();
    return {std::max(0.0f, hidden.X), std::max(0.0f, hidden.Y)};
}

Vector2 ScrollView::Offset() const {
    Content->Settle();
    const Rectangle view = Owner().Get<Rect>()->LocalRectangle(), content = Content->LocalRectangle();
    const Vector3 place = Content->Owner().LocalPosition();
    // From the content's left and upper edge to the view's.
    return {view.X - (place.X + content.X), place.Y + content.Y + content.Height - (view.Y + view.Height)};
}

void ScrollView::SetOffset(Vector2 offset) {
    const Vector2 change = offset - Offset();
    // For the view to get further right or down in the content, the content moves to the left or up.
    Content->Position += Vector2{Horizontal ? -change.X : 0, Vertical ? change.Y : 0};
    Content->Settle();
}

// Called when items were added or removed before the part of the content that is in sight. The content has become
// longer by `growth`, or shorter when `growth` is negative. The part in sight stays where it is on the screen.
void ScrollView::Shift(Vector2 growth) {
    Tween::KillAll(this);
    // These two are measured from the content's upper left corner, which is now further away by `growth`.
    _heldPoint += growth;
    if (_last) *_last += growth;
    SetOffset(Offset() + growth);
}

// An edge of the view may cut through items. Returns how far these items reach beyond the edge. The content fades
// there, so that the player sees that there is more.
ScrollView::Edges ScrollView::Beyond() const {
    if (!Content) return {};
    const Vector2 offset = Offset(), view = ViewSize();
    const Rectangle all = Content->LocalRectangle();
    Edges beyond;
    // `item` is a rectangle in the content.
    const auto add = [&](const Rectangle& item) {
        // Its sides, from the view's upper left corner to the right and down.
        const float left = item.X - all.X - offset.X, right = left + item.Width;
        const float top = all.Y + all.Height - item.Y - item.Height - offset.Y, bottom = top + item.Height;
        const bool isInSightAcross = right > 0 && left < view.X;
        if (Horizontal && isInSightAcross) {
            beyond.Left = std::max(beyond.Left, -left);
            beyond.Right = std::max(beyond.Right, right - view.X);
        }
        const bool isInSightDown = bottom > 0 && top < view.Y;
        if (Vertical && isInSightDown) {
            beyond.Bottom = std::max(beyond.Bottom, bottom - view.Y);
            beyond.Top = std::max(beyond.Top, -top);
        }
    };
    // The items are the content's children. Without any, the content itself is the only item.
    if (Content->Owner().Children().empty()) add(all);
    for (const Object* child : Content->Owner().Children()) {
        const auto* item = child->Get<Rect>();
        if (!item || !child->ActiveSelf()) continue;
        const Rectangle own = item->LocalRectangle();
        const Vector3 place = child->LocalPosition();
        add({place.X + own.X, place.Y + own.Y, own.Width, own.Height});
    }
    return beyond;
}

Vector2 ScrollView::NormalizedPosition() const {
    if (!Content) return {};
    const Vector2 hidden = HiddenSize(), offset = Offset();
    // The offset counts from the top, but here 1 is the top and 0 the bottom.
    return {hidden.X > 0 ? offset.X / hidden.X : 0, hidden.Y > 0 ? 1 - offset.Y / hidden.Y : 1};
}

void ScrollView::GlideTo(Vector2 offset, float seconds) {
    Tween::KillAll(this);
    Velocity = {};
    _wheeledTo.reset();
    if (seconds <= 0) return SetOffset(offset);
    Tween::To([this] { return Offset(); }, [this](Vector2 now) { SetOffset(now); }, offset, seconds)
        .SetEase(Ease::OutCubic)
        .SetTarget(this)
        .SetUnscaled();
}

void ScrollView::ScrollToTop(float seconds) {
    if (Content) GlideTo({Offset().X, 0}, seconds);
}

void ScrollView::ScrollToBottom(float seconds) {
    if (Content) GlideTo({Offset().X, HiddenSize().Y}, seconds);
}

void ScrollView::ScrollTo(const Rect& item, float seconds) {
    if (!Content) return;
    const Rect& own = *Owner().Get<Rect>();
    const Rectangle view = own.LocalRectangle();
    const std::array<Vector2, 4> corners = item.ScreenCorners();
    const Vector2 low = own.FromScreen(corners[0]), high = own.FromScreen(corners[2]);
    // Each side of the item that lies outside the view moves the view by what is missing.
    Vector2 offset = Offset();
    if (low.X < view.X) offset.X += low.X - view.X;
    if (high.X > view.X + view.Width) offset.X += high.X - view.X - view.Width;
    if (high.Y > view.Y + view.Height) offset.Y -= high.Y - view.Y - view.Height;
    if (low.Y < view.Y) offset.Y += view.Y - low.Y;
    const Vector2 hidden = HiddenSize();
    GlideTo({std::clamp(offset.X, 0.0f, hidden.X), std::clamp(offset.Y, 0.0f, hidden.Y)}, seconds);
}

bool ScrollView::CanScroll(Vector2 direction) const {
    if (!Interactable || !Content) return false;
    constexpr float roundingError = 1;  // units; a view this close to an end has reached it
    const Vector2 hidden = HiddenSize(), offset = Offset();
    // `way` is above 0 for a step to the right or down, below 0 for one back.
    const auto hasMore = [](float way, float at, float end) {
        if (way > 0) return at < end - roundingError;
        return way < 0 && at > roundingError;
    };
    return (Horizontal && hasMore(direction.X, offset.X, hidden.X)) ||
           (Vertical && hasMore(-direction.Y, offset.Y, hidden.Y));
}

bool ScrollView::WantsDrag(Vector2 direction) const {
    if (!Interactable || !Content) return false;
    return std::abs(direction.X) > std::abs(direction.Y) ? Horizontal : Vertical;
}

void ScrollView::OnTouched(const PointerEvent&) {
    if (!Interactable) return;
    Velocity = {};
    Tween::KillAll(this);
}

Vector2 ScrollView::FingerAt(const PointerEvent& event) const {
    const Vector2 place = Owner().Get<Rect>()->FromScreen(event.Position);
    return {place.X, -place.Y};  // Y points down, as in Offset
}

// When a finger pulls the content beyond its end, the content follows the finger less and less. `offset` is the offset
// that the content would have if it followed the finger all the way, `hidden` is the furthest offset inside the ends,
// and `view` is the view's size. Returns the offset that the content gets.
static float Soften(float offset, float hidden, float view) {
    const float over = offset < 0 ? -offset : offset - hidden;
    if (over <= 0 || view <= 0) return offset;
    const float soft = (1 - 1 / (over * Softness / view + 1)) * view;
    return offset < 0 ? -soft : hidden + soft;
}

// The reverse of Soften: returns the offset that Soften turns into `softened`.
static float Harden(float softened, float hidden, float view) {
    const float soft = softened < 0 ? -softened : softened - hidden;
    if (soft <= 0 || soft >= view) return softened;  // Soften never leads as far as `view` beyond an end
    const float over = soft / (view - soft) * view / Softness;
    return softened < 0 ? -over : hidden + over;
}

void ScrollView::OnDragBegin(const PointerEvent& event) {
    _dragged = true;  // Content is there: WantsDrag has checked it
    // A drag begins only when the finger has moved a little. The finger then holds the point of the content that is
    // below it now, and not the one that it touched first: otherwise the content would jump.
    // OnDrag softens each offset. So content that is caught beyond its end begins with the offset that leads there.
    const Vector2 offset = Offset(), hidden = HiddenSize(), view = ViewSize();
    _heldPoint = Vector2{Harden(offset.X, hidden.X, view.X), Harden(offset.Y, hidden.Y, view.Y)} + FingerAt(event);
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_dragged || !Content) return;
    const Vector2 offset = _heldPoint - FingerAt(event), hidden = HiddenSize(), view = ViewSize();
    SetOffset({Soften(offset.X, hidden.X, view.X), Soften(offset.Y, hidden.Y, view.Y)});
}

void ScrollView::OnDragEnd(const PointerEvent&) {
    _dragged = false;
    if (!Inertia) Velocity = {};
}

void ScrollView::OnWheel(const PointerEvent&, Vector2 steps) {
    if (!Content) return;
    const Vector2 hidden = HiddenSize();
    // While the content still moves for earlier steps of the wheel, new steps start from where the earlier ones lead.
    const bool isStillMoving = _wheeledTo && !Tween::Of(this).empty();
    Vector2 offset = isStillMoving ? *_wheeledTo : Offset();
    // A list that scrolls only to the side follows a wheel that turns up and down, too.
    if (Vertical)
        offset.Y -= steps.Y * WheelStep;
    else
        offset.X -= steps.Y * WheelStep;
    offset.X += steps.X * WheelStep;
    offset = {std::clamp(offset.X, 0.0f, hidden.X), std::clamp(offset.Y, 0.0f, hidden.Y)};
    GlideTo(offset, 0.15f);
    _wheeledTo = offset;  // set only now, because GlideTo has emptied it
}

// Moves one coordinate of an offset, and changes its speed. `end` is the furthest offset.
static float MoveOn(float at, float& speed, float end, float seconds) {
    const float nearestEnd = std::clamp(at, 0.0f, end);
    const bool isBeyondEnd = at != nearestEnd;
    if (isBeyondEnd) {
        const float next = SmoothDamp(at, nearestEnd, speed, ReturnSeconds, seconds);
        const bool hasArrived = std::abs(next - nearestEnd) < 0.2f;
        if (!hasArrived) return next;
        speed = 0;
        return nearestEnd;
    }
    speed *= std::pow(KeptSpeed, seconds);
    if (std::abs(speed) < SlowestSpeed) speed = 0;
    return at + speed * seconds;
}

void ScrollView::MoveFreely(float seconds) {
    const Vector2 end = HiddenSize(), before = Offset();
    const Vector2 after{MoveOn(before.X, Velocity.X, end.X, seconds), MoveOn(before.Y, Velocity.Y, end.Y, seconds)};
    if (!(after == before)) SetOffset(after);
}

void ScrollView::OnLateFrame() {
    if (!Content) return;
    const float seconds = Time::UnscaledDelta();
    if (!_dragged) {
        const bool isGliding = !Tween::Of(this).empty();  // see GlideTo
        if (!isGliding) MoveFreely(seconds);
    } else if (seconds > 0) {
        // Smoothed over some frames, as a finger's very last movement may be a twitch.
        Velocity = _last ? Lerp(Velocity, (Offset() - *_last) / seconds, seconds * 20) : Vector2{};
    }
    // The content's size may have changed: a text learns its length only when it is first seen.
    if (const Vector2 hidden = HiddenSize(); !(hidden == _hidden)) {
        _hidden = hidden;
        ShowBar();
    }
    const Vector2 offset = Offset();
    if (_last && Distance(offset, *_last) < 0.001f) return;
    const bool isFirst = !_last;
    _last = offset;
    ShowBar();
    if (!isFirst) Changed(NormalizedPosition());
}

void ScrollView::ShowBar() {
    if (!VerticalBar) return;
    const float all = Content->ActualSize().Y;
    const auto part = [all](float length) { return all > 0 ? Clamp01(length / all) : 1; };  // of the content
    const float top = 1 - part(Offset().Y), size = part(ViewSize().Y);
    VerticalBar->SetAnchors({0, std::max(0.0f, top - size)}, {1, top});
    VerticalBar->Owner().SetActive(size < 1);
}

}  // namespace engine
