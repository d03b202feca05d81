#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class Toggle;
}

namespace vexa {

struct PopupSettingsContent : PopupBaseContent {
    PopupSettingsContent() { MaskClosesPopup = true; }
};

// Sound, music and picture, to the player's liking.
class PopupSettings : public PopupBase {
public:
    static constexpr const char* HIGHFRAMERATE = "HIGHFRAMERATE";
    static constexpr const char* HIGHQUALITYGRAPHICS = "HighQualityGraphics";

    Ref<Text> inspClientVersion;
    Ref<Toggle> inspToggleMusic;
    Ref<Toggle> inspToggleSounds;
    Ref<Toggle> inspToggleFrameRate;
    Ref<Toggle> inspToggleGraphicsQuality;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspClientVersion", &PopupSettings::inspClientVersion);
        type.Field("inspToggleMusic", &PopupSettings::inspToggleMusic);
        type.Field("inspToggleSounds", &PopupSettings::inspToggleSounds);
        type.Field("inspToggleFrameRate", &PopupSettings::inspToggleFrameRate);
        type.Field("inspToggleGraphicsQuality", &PopupSettings::inspToggleGraphicsQuality);
    }
};

void ShowPopupSettings();

}  // namespace vexa
