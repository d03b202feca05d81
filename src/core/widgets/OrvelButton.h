#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Button.h"

namespace vexa {

// A plain button that sounds when it is pressed.
class OrvelButton : public Button {
public:
    std::string ButtonSoundKey = "UI_main_btn_press_01";

    void OnPointerClick(const PointerEvent& eventData) override;

    static void Describe(auto& type) {
        Button::Describe(type);
        type.Field("ButtonSoundKey", &OrvelButton::ButtonSoundKey);
    }
};

}  // namespace vexa
