#include "engine/ui/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Slider> registered("Slider");

void Slider::OnStart() { Place(); }

void Slider::Set(float value, bool tell) {
    value = std::clamp(value, std::min(Min, Max), std::max(Min, Max));
    if (WholeNumbers) value = std::nearbyint(value);
    const bool changed = value != Value;
    Value = value;
    Place();
    if (changed && tell) Changed(Value);
}

void Slider::Place() {
    const float part = InverseLerp(Min, Max, Value);
    // Across the slider both stay as they were authored.
    const auto hold = [&](Rect& rect, float from, float to) {
        const Vector2 min = rect.AnchorFrom(), max = rect.AnchorTo();
        if (IsVertical)
            rect.SetAnchors({min.X, from}, {max.X, to});
        else
            rect.SetAnchors({from, min.Y}, {to, max.Y});
    };
    if (Fill) hold(*Fill, 0, part);
    if (Handle) hold(*Handle, part, part);
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsInteractable()) return;
    // The track is what the handle moves on; the slider itself may be larger for the finger's sake.
    const Rect* track = Handle ? Handle->ParentRect() : Owner().Get<Rect>();
    if (!track) return;
    const Rectangle area = track->LocalRectangle();
    const Vector2 at = track->FromScreen(event.Position);
    const float part = IsVertical ? (at.Y - area.Y) / area.Height : (at.X - area.X) / area.Width;
    Set(Lerp(Min, Max, part));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

}  // namespace engine
