#pragma once

#include <functional>
#include <vector>

#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace engine {

class CanvasGroup;

enum class ControlState : std::uint8_t { Normal, Highlighted, Pressed, Disabled };

// How a control shows its states: its graphic is multiplied by a colour and its object scaled.
struct ControlLook {
    Color Normal{1, 1, 1, 1};
    Color Highlighted{1, 1, 1, 1};
    Color Pressed{0.82f, 0.82f, 0.85f, 1};
    Color Disabled{0.65f, 0.65f, 0.7f, 0.7f};
    float PressedScale = 0.95f;
    float FadeSeconds = 0.1f;

    static void Describe(auto& type) {
        type.Field("Normal", &ControlLook::Normal);
        type.Field("Highlighted", &ControlLook::Highlighted);
        type.Field("Pressed", &ControlLook::Pressed);
        type.Field("Disabled", &ControlLook::Disabled);
        type.Field("PressedScale", &ControlLook::PressedScale);
        type.Field("FadeSeconds", &ControlLook::FadeSeconds);
    }
};

// The base of everything that can be pressed.
class Selectable : public Component, public PointerTarget {
public:
    bool Interactable = true;
    ControlLook Look;
    // The graphic that is tinted; the object's own when not given.
    Ref<Graphic> Target;

    // True when Interactable is set in this control and in every CanvasGroup above it.
    bool IsInteractable() const;
    ControlState State() const { return _state; }
    // Called after each change of state, for a control that shows its state by more than tint and scale.
    std::function<void(ControlState)> StateChanged;

    bool WantsPresses() const override { return true; }
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnHover(bool isOver) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("Interactable", &Selectable::Interactable);
        type.Field("Look", &Selectable::Look);
        type.Field("Target", &Selectable::Target);
    }

private:
    ControlState FindState() const;
    void Show(ControlState state, bool atOnce);

    ControlState _state = ControlState::Normal;
    bool _isHeld = false;
    bool _isHovered = false;
    Vector3 _restScale{1, 1, 1};  // the object's scale while it isn't pressed
    bool _isScaled = false;       // true from a press until the object is back at _restScale
    // The groups above the control. They are looked for again when Object::TreeVersion is no longer `_treeVersion`.
    mutable std::vector<CanvasGroup*> _groups;
    mutable std::uint32_t _treeVersion = 0;
};

}  // namespace engine
