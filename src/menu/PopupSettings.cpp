#include "menu/PopupSettings.h"

#include "core/popups/PopUpManager.h"
#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "engine/base/Application.h"
#include "engine/base/Preferences.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterPopup<PopupSettings> registered("PopupSettings", "popups/settings");
static const RegisterCall<&PopupSettings::Deactivate> closes("PopupSettings.Close");

static bool IsOn(const char* key, std::string_view unset) {
    return Preferences::GetString(key, unset) == Constants::TRUE;
}
static void Store(const char* key, bool on) {
    Preferences::Set(key, std::string(on ? Constants::TRUE : Constants::FALSE));
}

void PopupSettings::OnCreated() {
    inspClientVersion->Value = "Client version: " + std::string(Constants::CLIENT_VERSION);
    inspToggleMusic->Changed.Add([](bool on) { SoundManager::ToggleMuteMusic(on); });
    inspToggleSounds->Changed.Add([](bool on) { SoundManager::ToggleMuteSounds(on); });
    inspToggleFrameRate->Changed.Add([](bool on) {
        Store(HIGHFRAMERATE, on);
        Application::SetTargetFrameRate(on ? 60 : 30);
    });
    inspToggleGraphicsQuality->Changed.Add([](bool on) { Store(HIGHQUALITYGRAPHICS, on); });
}

void PopupSettings::Initialize(PopupBaseContent& content) {
    if (ContentAs<PopupSettingsContent>(content).MaskClosesPopup) WireMask([this] { Deactivate(); });
    inspToggleMusic->Set(SoundManager::MusicEnabled(), false);
    inspToggleSounds->Set(SoundManager::SoundsEnabled(), false);
    inspToggleFrameRate->Set(IsOn(HIGHFRAMERATE, Constants::TRUE), false);
    inspToggleGraphicsQuality->Set(
        IsOn(HIGHQUALITYGRAPHICS, PostEffects::AreWanted ? Constants::TRUE : Constants::FALSE), false);
}

void PopupSettings::Deactivate() {
    WireMask({});
    PopupBase::Deactivate();
}

void ShowPopupSettings() {
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupSettings>(std::make_shared<PopupSettingsContent>());
}

}  // namespace vexa
