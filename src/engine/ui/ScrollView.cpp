#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>
#include <utility>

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
static constexpr float ReturnSeconds = 0.1f;  // in which a view swings back from beyond its ends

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
    Content->Position += Vector2{Horizontal ? -change.X : 0, Vertical ? change.Y : 0};
    Content->Settle();
}

// The content has grown before the part in sight: that part stays in place.
void ScrollView::Shift(Vector2 growth) {
    Tween::KillAll(this);
    _dragStart += growth;
    if (_last) *_last += growth;
    SetOffset(Offset() + growth);
}

ScrollView::Edges ScrollView::Beyond() const {
    if (!Content) return {};
    const Vector2 offset = Offset(), view = ViewSize();
    const Rectangle all = Content->LocalRectangle();
    Edges beyond;
    const auto add = [&](const Rectangle& item) {
        // From the view's upper left corner, down and to the right.
        const float left = item.X - all.X - offset.X, right = left + item.Width;
        const float top = all.Y + all.Height - item.Y - item.Height - offset.Y, bottom = top + item.Height;
        // An item counts only while a part of it is in sight.
        if (Horizontal && right > 0 && left < view.X) {
            beyond.Left = std::max(beyond.Left, -left);
            beyond.Right = std::max(beyond.Right, right - view.X);
        }
        if (Vertical && bottom > 0 && top < view.Y) {
            beyond.Bottom = std::max(beyond.Bottom, bottom - view.Y);
            beyond.Top = std::max(beyond.Top, -top);
        }
    };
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
    constexpr float rest = 1;  // units: what rounding leaves
    const Vector2 hidden = HiddenSize(), offset = Offset();
    const auto hasMore = [](float forwards, float at, float end) {
        return forwards > 0 ? at < end - rest : forwards < 0 && at > rest;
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

void ScrollView::OnDragBegin(const PointerEvent& event) {
    _dragged = true;  // Content is there: WantsDrag has checked it
    // The drag counts from where the finger is now: counted from where it went down, the content would jump.
    const Rect& own = *Owner().Get<Rect>();
    const Vector2 finger = own.FromScreen(event.Position);
    _dragStart = Offset() + Vector2{finger.X, -finger.Y};  // this sum stays the same while the finger drags
}

// Lets the content follow a finger ever less, the further it is pulled beyond its end.
static float Soften(float offset, float hidden, float view) {
    const float over = offset < 0 ? -offset : offset - hidden;
    if (over <= 0 || view <= 0) return offset;
    const float soft = (1 - 1 / (over * 0.55f / view + 1)) * view;
    return offset < 0 ? -soft : hidden + soft;
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_dragged || !Content) return;
    const Vector2 finger = Owner().Get<Rect>()->FromScreen(event.Position);
    const Vector2 offset = _dragStart - Vector2{finger.X, -finger.Y}, hidden = HiddenSize(), view = ViewSize();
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
    Vector2 offset = _wheeledTo && !Tween::Of(this).empty() ? *_wheeledTo : Offset();
    // A list that scrolls only to the side follows a wheel that turns up and down, too.
    if (Vertical)
        offset.Y -= steps.Y * WheelStep;
    else
        offset.X -= steps.Y * WheelStep;
    offset.X += steps.X * WheelStep;
    offset = {std::clamp(offset.X, 0.0f, hidden.X), std::clamp(offset.Y, 0.0f, hidden.Y)};
    GlideTo(offset, 0.15f);
    _wheeledTo = offset;
}

void ScrollView::MoveFreely(float seconds) {
    const Vector2 hidden = HiddenSize(), before = Offset();
    const float kept = std::pow(KeptSpeed, seconds);
    const auto move = [&](float at, float& speed, float end) {
        const float nearest = std::clamp(at, 0.0f, end);
        if (at != nearest) {
            at = SmoothDamp(at, nearest, speed, ReturnSeconds, seconds);
            if (std::abs(at - nearest) < 0.2f) {
                at = nearest;
                speed = 0;
            }
            return at;
        }
        speed *= kept;
        if (std::abs(speed) < SlowestSpeed) speed = 0;
        return at + speed * seconds;
    };
    const Vector2 after{move(before.X, Velocity.X, hidden.X), move(before.Y, Velocity.Y, hidden.Y)};
    if (!(after == before)) SetOffset(after);
}

void ScrollView::OnLateFrame() {
    if (!Content) return;
    const float seconds = Time::UnscaledDelta();
    if (_dragged && seconds > 0) {
        // Smoothed over some frames, as a finger's very last movement may be a twitch.
        Velocity = _last ? Lerp(Velocity, (Offset() - *_last) / seconds, seconds * 20) : Vector2{};
    } else if (Tween::Of(this).empty()) {  // GlideTo isn't moving it
        MoveFreely(seconds);
    }
    // The content's size may have changed: a text learns its length only when it is first seen.
    if (const Vector2 hidden = HiddenSize(); !(hidden == _hidden)) {
        _hidden = hidden;
        ShowBar();
    }
    const Vector2 offset = Offset();
    if (_last && Distance(offset, *_last) < 0.001f) return;
    const bool isFirst = !std::exchange(_last, offset);
    ShowBar();
    if (!isFirst) Changed(NormalizedPosition());
}

void ScrollView::ShowBar() {
    if (!VerticalBar) return;
    const float all = Content->ActualSize().Y;
    const auto part = [all](float length) { return all > 0 ? Clamp01(length / all) : 1; };
    const float top = 1 - part(Offset().Y), size = part(ViewSize().Y);
    VerticalBar->SetAnchors({0, std::max(0.0f, top - size)}, {1, top});
    VerticalBar->Owner().SetActive(size < 1);
}

}  // namespace engine
