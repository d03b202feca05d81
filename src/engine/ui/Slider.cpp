#include "engine/ui/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Slider> registered("Slider");

void Slider::OnStart() { Place(); }

void Slider::Set(float wanted, bool tell) {
    const float inRange = std::clamp(wanted, std::min(Min, Max), std::max(Min, Max));
    const float value = WholeNumbers ? std::nearbyint(inRange) : inRange;
    const bool changed = value != Value;
    Value = value;
    Place();
    if (changed && tell) Changed(Value);
}

void Slider::Place() {
    const float part = InverseLerp(Min, Max, Value);
    // The value moves the anchors along x; along y they stay as the template sets them.
    const auto anchor = [&](Rect& rect, float from, float to) {
        rect.SetAnchors({from, rect.AnchorFrom().Y}, {to, rect.AnchorTo().Y});
    };
    if (Fill) anchor(*Fill, 0, part);
    if (Handle) anchor(*Handle, part, part);
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsInteractable()) return;
    // The track is what the handle moves on; the slider itself may be larger for the finger's sake.
    const Rect* track = Handle ? Handle->ParentRect() : Owner().Get<Rect>();
    if (!track) return;
    const Rectangle area = track->LocalRectangle();
    Set(Lerp(Min, Max, (track->FromScreen(event.Position).X - area.X) / area.Width));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

}  // namespace engine
