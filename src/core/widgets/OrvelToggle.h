#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Toggle.h"

namespace vexa {

// A toggle that sounds when it is touched.
class OrvelToggle : public Toggle {
public:
    std::string ToggleSoundKey = "UI_main_toggle";

    void OnPointerClick(const PointerEvent& eventData) override;

    static void Describe(auto& type) {
        Toggle::Describe(type);
        type.Field("ToggleSoundKey", &OrvelToggle::ToggleSoundKey);
    }
};

}  // namespace vexa
