#include "engine/ui/Selectable.h"

#include <algorithm>

#include "engine/scene/Object.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/motion/Tween.h"

namespace engine {

bool Selectable::IsInteractable() const {
    if (!Interactable) return false;
    // The groups above are looked for again only when the tree of objects has changed.
    if (_treeVersion != Object::TreeVersion()) {
        _treeVersion = Object::TreeVersion();
        _groups.clear();
        for (const Object* at = &Owner(); at; at = at->Parent())
            if (auto* group = at->Get<CanvasGroup>()) _groups.push_back(group);
    }
    return std::ranges::none_of(_groups,
                                [](const CanvasGroup* group) { return group->Enabled() && !group->Interactable; });
}

ControlState Selectable::FindState() const {
    if (!IsInteractable()) return ControlState::Disabled;
    if (_isHeld) return ControlState::Pressed;
    return _isHovered ? ControlState::Highlighted : ControlState::Normal;
}

static void FadeStateTint(const Ref<Graphic>& graphic, Color tint, float seconds) {
    Tween::To([graphic] { return graphic ? graphic->StateTint : Color{}; },
              [graphic](Color now) {
                  if (graphic) graphic->StateTint = now;
              },
              tint, seconds)
        .SetTarget(graphic)
        .SetUnscaled();
}

void Selectable::Show(ControlState state, bool atOnce) {
    const ControlState before = _state;
    _state = state;
    const Color tints[] = {Look.Normal, Look.Highlighted, Look.Pressed, Look.Disabled};
    const Color tint = tints[static_cast<int>(state)];
    const Ref<Graphic> graphic = Target ? Target : Ref<Graphic>(Owner().Get<Graphic>());
    if (graphic && atOnce) graphic->StateTint = tint;
    if (graphic && !atOnce) FadeStateTint(graphic, tint, Look.FadeSeconds);

    const bool isPressed = state == ControlState::Pressed, wasPressed = before == ControlState::Pressed;
    // A press makes the object smaller, and the release undoes that. But while another tween scales the object, its
    // scale at rest isn't known: then neither the press nor the release changes it.
    const bool mayScale = _isScaled || (isPressed && Tween::Of(&Owner()).empty());
    if (isPressed != wasPressed && Look.PressedScale != 1 && mayScale) {
        if (!_isScaled) _restScale = Owner().LocalScale();
        _isScaled = true;
        Tween::KillAll(this);
        const Vector3 small = _restScale * Look.PressedScale;
        // When the control is released, OnPointerUp has already set the scale at rest. So From makes the object small
        // again, and it grows back from there.
        Tween change = isPressed ? Scale(Owner(), small, 0.08f).SetEase(Ease::OutQuad)
                                 : Scale(Owner(), _restScale, 0.25f).From(small).SetEase(Ease::OutBack);
        change.SetTarget(this).SetUnscaled().OnComplete([this] { _isScaled = _state == ControlState::Pressed; });
    }
    if (StateChanged && before != state) StateChanged(state);
}

void Selectable::OnPointerDown(const PointerEvent&) { _isHeld = IsInteractable(); }
void Selectable::OnPointerUp(const PointerEvent&) {
    _isHeld = false;
    // A click may follow, and call PunchScale for this object. A punch ends at the scale at which it began. So the
    // object must have its scale at rest before the click.
    if (_isScaled) Owner().SetLocalScale(_restScale);
}
void Selectable::OnHover(bool isOver) { _isHovered = isOver; }

void Selectable::OnEnabled() {
    constexpr bool AtOnce = true;
    Show(FindState(), AtOnce);
}

void Selectable::OnDisabled() {
    _isHeld = _isHovered = false;
    if (!_isScaled) return;
    Tween::KillAll(this);
    Owner().SetLocalScale(_restScale);
    _isScaled = false;
}

void Selectable::OnFrame() {
    const ControlState state = FindState();
    if (state != _state) Show(state, /*atOnce=*/false);
}

}  // namespace engine
