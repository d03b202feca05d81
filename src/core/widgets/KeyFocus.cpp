#include "core/widgets/KeyFocus.h"

#include <algorithm>
#include <cmath>

#include "core/values/TheOne.h"
#include "core/widgets/skins/SkinnableButton.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/text/InputField.h"

namespace vexa {

// The player can use all pages by keys: arrows move a mark from control to control, and Return presses the marked one.
// A control that a finger could reach, with the place where it is seen, is a `Spot`. Other controls don't count.

static constexpr int Finger = 90;  // the touch by which Return presses; real fingers have lower numbers
static constexpr double FirstRepeat = 0.35, NextRepeat = 0.1;  // seconds until a held arrow counts again
static constexpr double CheckEvery = 0.1;         // seconds between two looks at whether the mark still stands right
static constexpr double ListGlides = 0.2;         // seconds that a list needs to scroll on
static constexpr double LongestUncovering = 0.8;  // seconds that a list may take to uncover the marked control
static constexpr std::size_t MostCovered = 16;    // controls on covered pages to which the mark can go back
static constexpr struct {
    engine::Key Key;
    Vector2 Direction;
} Arrows[] = {{Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};

// How the mark came to a control. When a key press brought it there, it stays as long as the control can be pressed.
// When the mark came by itself, it moves once more if a button appears that leads on, such as one to continue.
static constexpr bool ByPlayer = true, ByItself = false;

static std::vector<Ref<Component>> drivers;  // while one of them is active, the keys drive a car

KeyFocus& KeyFocus::Instance() { return TheOne<KeyFocus>("Key Focus"); }

void KeyFocus::LeaveKeysTo(Component& driver) {
    if (std::ranges::find(drivers, &driver, &Ref<Component>::Get) == drivers.end()) drivers.emplace_back(&driver);
}

static bool IsDriving() {
    std::erase_if(drivers, [](const auto& driver) { return !driver; });
    return std::ranges::any_of(drivers, [](const auto& driver) { return driver->IsActive(); });
}

static Rectangle Intersection(const Rectangle& a, const Rectangle& b) {
    const float left = std::max(a.X, b.X), bottom = std::max(a.Y, b.Y);
    const float right = std::min(a.X + a.Width, b.X + b.Width), top = std::min(a.Y + a.Height, b.Y + b.Height);
    return {left, bottom, std::max(0.0f, right - left), std::max(0.0f, top - bottom)};
}

// The part of the control that can be seen. The screen's edges and the masks around the control may cut off the rest.
static Rectangle SeenPart(const Selectable& control) {
    const Vector2 screen = Canvas::ScreenSize();
    Rectangle seen = Intersection(control.Owner().Get<Rect>()->ScreenRectangle(), {0, 0, screen.X, screen.Y});
    for (const Object* at = control.Owner().Parent(); at; at = at->Parent())
        if (const auto* mask = at->Get<engine::Mask>(); mask && mask->Enabled())
            seen = Intersection(seen, at->Get<Rect>()->ScreenRectangle());
    return seen;
}

// The object that takes a press at that point: the one that is hit, or else its nearest parent that wants presses.
static const Object* PressedAt(Vector2 point) {
    const Graphic* hit = Canvas::HitTest(point);
    for (const Object* at = hit ? &hit->Owner() : nullptr; at; at = at->Parent())
        for (const Component* component : at->Components()) {
            const auto* target = dynamic_cast<const PointerTarget*>(component);
            if (target && component->Enabled() && target->WantsPresses()) return at;
        }
    return nullptr;
}

static bool FillsScreen(const Rectangle& place) {
    const Vector2 screen = Canvas::ScreenSize();
    return place.Width > 0.95f * screen.X && place.Height > 0.95f * screen.Y;
}

// Where a finger can press the control; nothing when others cover it. `place` is the part of it that is seen.
static std::optional<Vector2> PointOn(const Selectable& control, const Rectangle& place) {
    static constexpr Vector2 parts[] = {{0.5f, 0.5f}, {0.2f, 0.5f}, {0.8f, 0.5f}, {0.5f, 0.2f}, {0.5f, 0.8f}};
    if (place.Width < 4 || place.Height < 4) return std::nullopt;
    // A control that fills the screen is the dark ground behind a popup, and a press on it closes the popup, as Escape
    // does. It counts only when nothing lies over its middle.
    const std::size_t tries = FillsScreen(place) ? 1 : std::size(parts);
    for (std::size_t i = 0; i < tries; ++i) {
        const Vector2 point{place.X + parts[i].X * place.Width, place.Y + parts[i].Y * place.Height};
        if (PressedAt(point) == &control.Owner()) return point;
    }
    return std::nullopt;
}

std::vector<KeyFocus::Spot> KeyFocus::Spots() {
    std::vector<Spot> spots;
    for (Selectable* control : World::Instance().FindAll<Selectable>()) {
        if (!control->Enabled() || !control->IsInteractable() || !control->Owner().Get<Rect>()) continue;
        const Rectangle place = SeenPart(*control);
        if (const auto point = PointOn(*control, place)) spots.push_back({control, place, *point});
    }
    return spots;
}

const KeyFocus::Spot* KeyFocus::NextTo(const Rectangle& place, Vector2 direction, const std::vector<Spot>& spots,
                                       const ScrollView* list) {
    const bool isLevel = direction.X != 0;
    const Spot* next = nullptr;
    float shortest = 0;
    for (const Spot& spot : spots) {
        if (list && spot.Control->Owner().GetInParents<ScrollView>() != list) continue;
        const Vector2 way = spot.Place.Center() - place.Center();
        const float ahead = Dot(way, direction), aside = std::abs(isLevel ? way.Y : way.X);
        // A control lies ahead when all of it is beyond the middle of `place`, give or take a pixel.
        const float half = (isLevel ? spot.Place.Width : spot.Place.Height) / 2;
        const bool isAhead = ahead >= std::max(2.0f, half - 1);
        if (!isAhead) continue;
        // Controls stand in one row, or in one column, when they overlap by two pixels or more.
        const float overlap = (isLevel ? place.Height + spot.Place.Height : place.Width + spot.Place.Width) / 2 - aside;
        const float outsideRow = std::max(0.0f, 2 - overlap);
        // The nearest control is next. Pixels to the side count less than pixels ahead, but those outside the row more.
        const float length = ahead + 0.3f * aside + 3 * outsideRow;
        if (next && length >= shortest) continue;
        next = &spot;
        shortest = length;
    }
    return next;
}

// For a button that leads on, such as one to continue, WeightOf returns at least this.
static constexpr float LeadsOn = 3;

// Tells how likely the player wants to press this control next: the greatest weight gets the mark.
static float WeightOf(const KeyFocus::Spot& spot) {
    const Vector2 screen = Canvas::ScreenSize();
    // 0..1: all controls that fill an eighth of the screen or more count as equally large.
    const float size = std::min(1.0f, 8 * spot.Place.Width * spot.Place.Height / (screen.X * screen.Y));
    if (dynamic_cast<const InputField*>(spot.Control)) return 2 + size;
    const auto* button = dynamic_cast<const SkinnableButton*>(spot.Control);
    if (!button) return size;
    switch (button->ColorScheme) {
        case ButtonColorScheme::Confirm:
            return LeadsOn + size;
        case ButtonColorScheme::Decline:
            return size - 1;
        default:
            return 1 + size;
    }
}

static const KeyFocus::Spot* FirstOf(const std::vector<KeyFocus::Spot>& spots) {
    const auto first = std::ranges::max_element(spots, {}, &WeightOf);
    return first == spots.end() ? nullptr : &*first;
}

static const KeyFocus::Spot* SpotOf(const std::vector<KeyFocus::Spot>& spots, const Selectable* control) {
    const auto spot = std::ranges::find(spots, control, &KeyFocus::Spot::Control);
    return spot == spots.end() ? nullptr : &*spot;
}

void KeyFocus::OnFrame() {
    if (_isPressing && !Input::IsHeld(Key::Return)) {
        _isPressing = false;
        Input::Add({.What = InputEvent::Kind::Up, .Finger = Finger, .Position = _pressPoint});
    }
    if (IsDriving()) return;
    const bool isTouched = std::ranges::any_of(Input::Touches(), [](const Touch& touch) {
        return touch.Finger != Finger && touch.Phase == TouchPhase::Began;
    });
    if (isTouched) {
        _isShown = false;
        _marked = nullptr;  // the player may have gone to any page by touch
    }
    if (_isShown) CheckMarked();
    if (_scrolling) MoveOnInList();
    ReadArrows();
    if (Input::WentDown(Key::Return)) Press();
}

void KeyFocus::ReadArrows() {
    const double now = Time::UnscaledNow();
    for (const auto& arrow : Arrows) {
        const bool isNew = Input::WentDown(arrow.Key);
        const bool repeats = arrow.Key == _held && Input::IsHeld(arrow.Key) && now >= _repeatsAt;
        if (!isNew && !repeats) continue;
        _held = arrow.Key;
        _repeatsAt = now + (isNew ? FirstRepeat : NextRepeat);
        return Move(arrow.Direction);
    }
}

void KeyFocus::Press() {
    if (!_isShown) return Move({});  // only shows the mark
    if (!_marked || !_isReached || _isPressing) return;
    _isPressing = true;
    Input::Add({.What = InputEvent::Kind::Down, .Finger = Finger, .Position = _pressPoint});
}

void KeyFocus::Move(Vector2 direction) {
    const std::vector<Spot> spots = Spots();
    const Spot* from = SpotOf(spots, _marked);
    const bool wasSeen = _isShown && from;
    _isShown = true;
    if (!wasSeen) {
        // The first press only shows the mark. A page without controls has nothing to mark, and is scrolled instead.
        _drawn = {};  // the mark then appears at its place at once, and doesn't glide there
        const Spot* first = from ? from : FirstOf(spots);
        return first ? Mark(*first, ByPlayer) : Scroll(nullptr, direction);
    }
    if (auto* slider = dynamic_cast<Slider*>(from->Control); slider && direction.X != 0) {
        const float step = slider->WholeNumbers ? 1 : (slider->Max - slider->Min) / 20;
        return slider->Set(slider->Value + step * direction.X);
    }
    // The mark moves within its list as far as the list goes in that direction, then beyond the list.
    auto* list = from->Control->Owner().GetInParents<ScrollView>();
    if (list && !list->CanScroll(direction)) list = nullptr;
    if (const Spot* next = NextTo(from->Place, direction, spots, list))
        Mark(*next, ByPlayer);
    else
        Scroll(list, direction);
}

// Scrolls the list in which the mark stands. When `list` is null, scrolls any list that can be seen, so that a text
// without controls can be read.
void KeyFocus::Scroll(ScrollView* list, Vector2 direction) {
    const auto lists = list ? std::vector{list} : World::Instance().FindAll<ScrollView>();
    for (ScrollView* view : lists) {
        const Graphic* hit = Canvas::HitTest(view->Owner().Get<Rect>()->ScreenRectangle().Center());
        const bool isSeen = hit && hit->Owner().GetInParents<ScrollView>() == view;
        if (!isSeen || !view->CanScroll(direction)) continue;
        view->OnWheel({}, direction);
        _scrolling = list;  // null when the list is only scrolled to be read: then no control in it gets the mark
        _scrollDirection = direction;
        _scrollEnds = Time::UnscaledNow() + ListGlides;
        return;
    }
}

void KeyFocus::MoveOnInList() {
    const bool hasScrolled = Time::UnscaledNow() >= _scrollEnds;
    const bool isAtEnd = hasScrolled && !_scrolling->CanScroll(_scrollDirection);
    const ScrollView* list = isAtEnd ? nullptr : _scrolling.Get();  // at the list's end, the mark may leave it
    const std::vector<Spot> spots = Spots();
    const Spot* from = SpotOf(spots, _marked);
    const Spot* next = from ? NextTo(from->Place, _scrollDirection, spots, list) : nullptr;
    if (next) Mark(*next, ByPlayer);
    if (next || hasScrolled) _scrolling = nullptr;
}

void KeyFocus::Mark(const Spot& spot, bool isChosen) {
    _marked = spot.Control;
    _markedIn = spot.Control->Owner().Parent();
    _pressPoint = spot.Point;
    _isChosen = isChosen;
    _isReached = true;
    _uncoverUntil = Time::UnscaledNow() + LongestUncovering;
    constexpr float glide = 0.15f;  // seconds
    if (auto* list = spot.Control->Owner().GetInParents<ScrollView>())
        list->ScrollTo(*spot.Control->Owner().Get<Rect>(), glide);
}

// When another page has come, or the marked control is gone, the mark goes where the player will want it.
void KeyFocus::CheckMarked() {
    if (Time::UnscaledNow() < _nextCheck || _isPressing) return;
    _nextCheck = Time::UnscaledNow() + CheckEvery;
    const bool isThere = _marked && _marked->IsActive() && _marked->IsInteractable();
    const auto point = isThere ? PointOn(*_marked, SeenPart(*_marked)) : std::nullopt;
    _isReached = point.has_value();
    if (point) _pressPoint = *point;
    if (_isReached && _isChosen) return Uncover();  // a part of it may still be covered

    const std::vector<Spot> spots = Spots();
    const Spot* const first = FirstOf(spots);
    if (!first) return;
    if (!_isReached) return ReplaceMarked(spots, *first);
    // The mark came here by itself. On many pages, the button that leads on appears last. Then the mark moves to it.
    if (WeightOf(*first) >= LeadsOn && first->Control != _marked) Mark(*first, ByItself);
}

// On some pages, controls stand over the end of a list. When they cover the middle of the marked control, its list
// scrolls on.
void KeyFocus::Uncover() {
    auto* list = _marked->Owner().GetInParents<ScrollView>();
    const Vector2 middle = _marked->Owner().Get<Rect>()->ScreenRectangle().Center();
    if (!list || Time::UnscaledNow() > _uncoverUntil || PressedAt(middle) == &_marked->Owner()) return;
    const Vector2 fromMiddle = middle - list->Owner().Get<Rect>()->ScreenRectangle().Center();
    const auto sign = [](float value) { return value > 0 ? 1.0f : -1.0f; };
    const Vector2 direction = list->Vertical ? Vector2{0, sign(fromMiddle.Y)} : Vector2{sign(fromMiddle.X), 0};
    if (list->CanScroll(direction)) list->OnWheel({}, direction);
}

// The control in this parent that is nearest to `point`; null when there is none.
static const KeyFocus::Spot* NearestIn(const Object* parent, Vector2 point, const std::vector<KeyFocus::Spot>& spots) {
    const KeyFocus::Spot* nearest = nullptr;
    const auto distance = [point](const KeyFocus::Spot& spot) { return Length(spot.Place.Center() - point); };
    for (const KeyFocus::Spot& spot : spots) {
        const bool isInParent = parent && spot.Control->Owner().Parent() == parent;
        if (isInParent && (!nearest || distance(spot) < distance(*nearest))) nearest = &spot;
    }
    return nearest;
}

void KeyFocus::ReplaceMarked(const std::vector<Spot>& spots, const Spot& first) {
    // When the player comes back to a page, the mark stands where he left it.
    for (std::size_t i = _covered.size(); i-- > 0;)
        if (const Spot* known = SpotOf(spots, _covered[i])) {
            _covered.resize(i);
            return Mark(*known, ByPlayer);
        }
    if (_marked) _covered.push_back(_marked);
    if (_covered.size() > MostCovered) _covered.erase(_covered.begin());
    // When a row of a list is gone, the mark goes to the row that has taken its place.
    const Spot* neighbour = NearestIn(_markedIn.Get(), _lastSeen, spots);
    Mark(neighbour ? *neighbour : first, ByItself);
}

void KeyFocus::OnLateFrame() {
    const bool isSeen = _isShown && _isReached && _marked && _marked->IsActive() && !IsDriving();
    if (!isSeen) {
        if (_frame) _frame->SetActive(false);
        _drawn = {};
        return;
    }
    if (!_frame) _frame = Instantiate("widgets/key-mark", &Owner());
    if (_frame) Draw(SeenPart(*_marked));
}

void KeyFocus::Draw(const Rectangle& place) {
    _frame->SetActive(!FillsScreen(place));  // hidden around a control that fills the screen
    // The mark glides most of the way in a tenth of a second; a new one appears at its place at once.
    const float part = _drawn.Width > 0 ? 1 - std::exp(-Time::UnscaledDelta() * 24) : 1;
    _drawn = {std::lerp(_drawn.X, place.X, part), std::lerp(_drawn.Y, place.Y, part),
              std::lerp(_drawn.Width, place.Width, part), std::lerp(_drawn.Height, place.Height, part)};
    _lastSeen = _drawn.Center();
    const float scale = _frame->Get<Canvas>()->PixelScale();
    Rect& border = *_frame->Children().front()->Get<Rect>();
    border.Position = _drawn.Center() / scale;
    border.Size = Vector2{_drawn.Width, _drawn.Height} / scale;
}

}  // namespace vexa
