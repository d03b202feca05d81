#pragma once

#include <string>
#include <vector>

#include "core/popups/PopupBase.h"

namespace engine {
class Image;
class Text;
class Toggle;
class ToggleGroup;
}  // namespace engine

namespace vexa {

struct PopupSettingsContent : PopupBaseContent {
    PopupSettingsContent() { MaskClosesPopup = true; }
};

// The popup in which the player sets sound, picture, language and driving. It also has links to help, and shows who
// made the game.
class PopupSettings : public PopupBase {
public:
    Ref<Text> inspClientVersion;
    Ref<Text> inspServerVersion;
    Ref<Toggle> inspToggleMusic;
    Ref<Toggle> inspToggleSounds;
    Ref<Toggle> inspToggleFrameRate;
    Ref<Toggle> inspToggleGraphicsQuality;
    // In each of these two groups, the toggle that is on shows what the player has chosen.
    Ref<ToggleGroup> Steering, CameraDistance;
    Ref<Image> inspCurrentLanguage;
    Ref<Text> LanguageName;
    std::vector<Ref<Object>> LanguageArrows;  // shown while there are several languages
    Ref<Object> SupportVIPIcon;
    Ref<Object> inspViewSettings, inspViewLinks, inspViewCredits;
    Ref<ToggleGroup> Tabs;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;
    void OpenAccounts();

    void NextLanguage() { ChangeLanguage(1); }
    void PreviousLanguage() { ChangeLanguage(-1); }
    void OnReportButtonClicked();
    void OnTermsOfServiceButtonClicked();
    void OnPrivacyPolicyButtonClicked();
    // Returns a link that opens a draft of a mail to the support. The draft names the account, the game's version and
    // the device, and its subject begins with `about`.
    static std::string MailDraft(const std::string& about, const std::string& accountId);
    // Returns the link of MailDraft for a player who asks for help.
    static std::string SupportMail(const std::string& accountId, bool isVip);

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspClientVersion", &PopupSettings::inspClientVersion);
        type.Field("inspToggleMusic", &PopupSettings::inspToggleMusic);
        type.Field("inspToggleSounds", &PopupSettings::inspToggleSounds);
        type.Field("inspToggleFrameRate", &PopupSettings::inspToggleFrameRate);
        type.Field("inspToggleGraphicsQuality", &PopupSettings::inspToggleGraphicsQuality);
        type.Field("inspServerVersion", &PopupSettings::inspServerVersion);
        type.Field("Steering", &PopupSettings::Steering);
        type.Field("CameraDistance", &PopupSettings::CameraDistance);
        type.Field("inspCurrentLanguage", &PopupSettings::inspCurrentLanguage);
        type.Field("LanguageName", &PopupSettings::LanguageName);
        type.Field("LanguageArrows", &PopupSettings::LanguageArrows);
        type.Field("SupportVIPIcon", &PopupSettings::SupportVIPIcon);
        type.Field("inspViewSettings", &PopupSettings::inspViewSettings);
        type.Field("inspViewLinks", &PopupSettings::inspViewLinks);
        type.Field("inspViewCredits", &PopupSettings::inspViewCredits);
        type.Field("Tabs", &PopupSettings::Tabs);
    }

private:
    void ShowTab();
    void ShowLanguage();
    void ChangeLanguage(int indexChange);
};

void ShowPopupSettings();

}  // namespace vexa
