/*
 * Colours a driving button by its state and tests whether fingers lie on it. IsTouched changes
 * nothing and ignores whether the button is disabled; a press shows only through SetPressing,
 * which refuses it while disabled.
 */
#include "vehicle/input/Drv_UIController.h"

#include <algorithm>
#include <cmath>

namespace vexa {

static RegisterComponent<Drv_UIController> registered("Drv_UIController");

void Drv_UIController::OnStart() {
    if (TargetImage) TargetImage->Tint = _interactable ? NormalColor : DisabledColor;
}

void Drv_UIController::SetPressing(bool pressing) {
    if (pressing == _pressing || !_interactable) return;
    _pressing = pressing;
    if (TargetImage) TargetImage->Tint = pressing ? PressedColor : NormalColor;
}

void Drv_UIController::SetInteractable(bool interactable) {
    if (interactable == _interactable) return;
    // Cleared here because SetPressing returns early once the button is disabled, and the press
    // would stay set.
    if (!interactable) _pressing = false;
    _interactable = interactable;
    if (!TargetImage) return;
    // Unlike a press, this also colours the images that lie on the button.
    for (Image* image : TargetImage->Owner().GetAllInChildren<Image>(InactiveToo))
        image->Tint = interactable ? NormalColor : DisabledColor;
}

bool Drv_UIController::IsTouched(std::span<const Touch> touches) const {
    const Rect* rect = Owner().Get<Rect>();
    const bool canBeHeld = ButtonData.Press == ButtonPress::Touch;
    if (!rect || !canBeHeld) return false;
    return std::ranges::any_of(touches, [&](const Touch& touch) {
        if (touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled) return false;
        const Vector2 at = rect->FromScreen(touch.Position);
        // The edge counts: with SizeX 200, a finger at X 100 still presses, one at 101 doesn't.
        return std::abs(at.X) <= ButtonData.SizeX / 2 && std::abs(at.Y) <= ButtonData.SizeY / 2;
    });
}

}  // namespace vexa
