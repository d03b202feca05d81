#pragma once

#include "core/widgets/skins/UIButtonSkin.h"
#include "engine/ui/Button.h"

namespace engine {
class Image;
}

namespace vexa {

// A button that sounds when it is pressed and takes its look from a skin and a colour scheme.
class SkinnableButton : public Button, public ISkinnable {
public:
    bool EnableIcon = false;  // shows the icon that the button's template holds
    std::string SkinData = "skins/button";
    std::string ButtonSoundKey = "UI_main_btn_press_01";
    ButtonColorScheme ColorScheme = ButtonColorScheme::Default;

    void OnCreated() override;
    void OnPointerClick(const PointerEvent& eventData) override;
    void OnSkinUpdate() override;
    virtual void ChangeColor(ButtonColorScheme colorScheme);

    static void Describe(auto& type) {
        Button::Describe(type);
        type.Field("EnableIcon", &SkinnableButton::EnableIcon);
        type.Field("SkinData", &SkinnableButton::SkinData);
        type.Field("ButtonSoundKey", &SkinnableButton::ButtonSoundKey);
        type.Field("ColorScheme", &SkinnableButton::ColorScheme);
    }

protected:
    const UIButtonSkin& Skin() const;
    Ref<Image> _icon;
};

}  // namespace vexa
