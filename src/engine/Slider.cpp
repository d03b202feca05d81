/*
 * Turns a pointer's position into a value and shows it through the anchors of Fill and Handle.
 * Pressing and dragging both go through Follow, which passes the value to Set.
 */
#include "engine/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/Template.h"

namespace engine {

static RegisterComponent<Slider> registered("Slider");

void Slider::OnStart() { Place(); }

void Slider::Set(float value, bool tell) {
    // Min may be greater than Max, for a slider that runs the other way.
    value = std::clamp(value, std::min(Min, Max), std::max(Min, Max));
    if (WholeNumbers) value = std::nearbyint(value);
    const bool changed = value != Value;
    Value = value;
    // Comes before Changed, so listeners find the handle in its new place.
    Place();
    if (changed && tell) Changed(Value);
}

void Slider::Place() {
    const float part = InverseLerp(Min, Max, Value);
    if (Fill) Fill->SetAnchors({0, 0}, IsVertical ? Vector2{1, part} : Vector2{part, 1});
    if (Handle) {
        const Vector2 at = IsVertical ? Vector2{0.5f, part} : Vector2{part, 0.5f};
        Handle->SetAnchors(at, at);
    }
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsInteractable()) return;
    // The track is what the handle moves on; the slider itself may be larger for the finger's sake.
    const Rect* track = Handle ? Handle->ParentRect() : Owner().Get<Rect>();
    if (!track) return;
    const Rectangle area = track->LocalRectangle();
    const Vector2 at = track->FromScreen(event.Position);
    // A pointer beyond the track gives a part outside 0..1, such as 1.1 for x = 60 in an area from
    // -50 to 50; the clamp in Set deals with that.
    const float part = IsVertical ? (at.Y - area.Y) / area.Height : (at.X - area.X) / area.Width;
    Set(Lerp(Min, Max, part));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnPointerUp(const PointerEvent& event) {
    Selectable::OnPointerUp(event);
    if (IsInteractable()) Released(Value);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

}  // namespace engine
