#pragma once

#include "engine/scene/Signal.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Selectable.h"

namespace engine {

class Slider : public Selectable {
public:
    float Min = 0, Max = 1;
    // Read it at any time; change it through Set.
    float Value = 0;
    bool WholeNumbers = false;
    // Fill is anchored from the start to the value, Handle at the value.
    Ref<Rect> Fill, Handle;
    Signal<float> Changed;

    // When `tell` is false, `Changed` isn't signalled.
    void Set(float value, bool tell = true);

    bool WantsDrag(Vector2) const override { return true; }
    void OnPointerDown(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnStart() override;

    static void Describe(auto& type) {
        Selectable::Describe(type);
        type.Field("Min", &Slider::Min);
        type.Field("Max", &Slider::Max);
        type.Field("Value", &Slider::Value);
        type.Field("WholeNumbers", &Slider::WholeNumbers);
        type.Field("Fill", &Slider::Fill);
        type.Field("Handle", &Slider::Handle);
    }

private:
    void Follow(const PointerEvent& event);
    void Place();
};

}  // namespace engine
