#include "menu/main/PopupSettings.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>

#include "core/popups/PopUpManager.h"
#include "core/popups/PopupDocument.h"
#include "core/popups/PopupNotification.h"
#include "core/sound/SoundManager.h"
#include "core/values/Settings.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/main/MainScreenTopPanel.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "player/record/PlayerData.h"
#include "services/accounts/PopupServices.h"
#include "vehicle/camera/CameraChoice.h"
#include "vehicle/input/Drv_MobileButtons.h"

namespace vexa {

static const RegisterPopup<PopupSettings> registered("PopupSettings", "popups/settings");
static const RegisterCall<&PopupSettings::NextLanguage> next("PopupSettings.NextLanguage");
static const RegisterCall<&PopupSettings::PreviousLanguage> previous("PopupSettings.PreviousLanguage");
static const RegisterCall<&PopupSettings::OnReportButtonClicked> writes("PopupSettings.Support");
static const RegisterCall<&PopupSettings::OnTermsOfServiceButtonClicked> terms("PopupSettings.Terms");
static const RegisterCall<&PopupSettings::OnPrivacyPolicyButtonClicked> privacy("PopupSettings.Privacy");
static const RegisterCall<&PopupSettings::OpenAccounts> accounts("PopupSettings.Accounts");

// What the two toggles of `Steering` choose: 0 stands for buttons, and 2 for a steering wheel. The game doesn't offer a
// phone's accelerometer, which is 1.
static constexpr int SteeringChoices[] = {0, 2};

// The index of the toggle that is on. When none is on, it is the count of toggles.
static int ChoiceOf(const ToggleGroup& group) {
    const auto& toggles = group.Toggles();
    return static_cast<int>(std::ranges::find(toggles, true, [](const Ref<Toggle>& toggle) { return toggle->IsOn; }) -
                            toggles.begin());
}
static void ShowChoice(const ToggleGroup& group, std::ptrdiff_t choice) {
    // Showing a setting doesn't choose it, so nobody is told.
    for (std::size_t i = 0; i < group.Toggles().size(); ++i)
        group.Toggles()[i]->Set(static_cast<std::ptrdiff_t>(i) == choice, /*tell=*/false);
}

void PopupSettings::OnCreated() {
    // In spite of their names, these two let music and sounds play when they are given true.
    inspToggleMusic->Changed.Add([](bool on) { SoundManager::ToggleMuteMusic(on); });
    inspToggleSounds->Changed.Add([](bool on) { SoundManager::ToggleMuteSounds(on); });
    inspToggleFrameRate->Changed.Add([](bool on) {
        Settings::HIGHFRAMERATE.Set(on);
        Application::SetTargetFrameRate(on ? 60 : 30);
    });
    inspToggleGraphicsQuality->Changed.Add([](bool on) { Settings::HIGHQUALITYGRAPHICS.Set(on); });
    Tabs->Changed.Add([this](Toggle*) { ShowTab(); });
    Steering->Changed.Add([this](Toggle*) {
        Drv_MobileButtons::ChangeController(SteeringChoices[static_cast<std::size_t>(ChoiceOf(*Steering))]);
    });
    CameraDistance->Changed.Add([this](Toggle*) { CameraChoice::Set(ChoiceOf(*CameraDistance)); });
}

static constexpr int SettingsTab = 0, LinksTab = 1, CreditsTab = 2;

void PopupSettings::Initialize(PopupBaseContent& content) {
    PopupBase::Initialize(content);
    inspToggleMusic->Set(SoundManager::MusicEnabled(), /*tell=*/false);
    inspToggleSounds->Set(SoundManager::SoundsEnabled(), /*tell=*/false);
    inspToggleFrameRate->Set(Settings::HIGHFRAMERATE.IsOn(), /*tell=*/false);
    // Until the player chooses, the game itself switches the effects off on a slow machine.
    const Setting& effects = Settings::HIGHQUALITYGRAPHICS;
    inspToggleGraphicsQuality->Set(effects.WasChosen() ? effects.IsOn() : PostEffects::AreWanted, /*tell=*/false);
    ShowChoice(*Steering, std::ranges::find(SteeringChoices, Drv_MobileButtons::ChosenController()) - SteeringChoices);
    ShowChoice(*CameraDistance, CameraChoice::Index());
    SupportVIPIcon->SetActive(PlayerData::Self && PlayerData::Self->Profile.IsVIP);
    const bool isNoTabOpen = ChoiceOf(*Tabs) == std::ssize(Tabs->Toggles());
    if (isNoTabOpen) ShowChoice(*Tabs, SettingsTab);  // at the first opening: later, a tab is always open
    ShowTab();
    ShowLanguage();
}

void PopupSettings::ShowTab() {
    const int tab = ChoiceOf(*Tabs);
    inspViewSettings->SetActive(tab == SettingsTab);
    inspViewLinks->SetActive(tab == LinksTab);
    inspViewCredits->SetActive(tab == CreditsTab);
}

void PopupSettings::ShowLanguage() {
    const auto languages = Localization::Languages();
    const std::string& code = Localization::Language();
    const auto current = std::ranges::find(languages, code, &Localization::Entry::Code);
    LanguageName->Value = current == languages.end() ? code : current->Name;
    inspCurrentLanguage->Sprite = MasterCatalog::SpriteCatalog().GetPlayerFlag(code == "en" ? "gb" : code);
    for (const Ref<Object>& arrow : LanguageArrows) arrow->SetActive(languages.size() > 1);
    // These texts are in the chosen language, too.
    inspClientVersion->Value =
        Localization::Translate("Popup/Settings/Client Version") + std::string(Constants::CLIENT_VERSION);
    inspServerVersion->Value = Localization::Translate("Popup/Settings/Server Version") + Constants::SERVER_VERSION;
}

// Texts that a page's code has written don't change with the language by themselves. So the page writes them again.
static void RefreshPageBelow() {
    MenuController* menu = MenuController::Instance();
    StateBase* state = menu ? menu->GetActiveState() : nullptr;
    if (menu) {
        menu->MainScreen->inspTopPanel->Refresh();
        menu->MainScreen->ShowBadges();
    }
    if (auto* page = dynamic_cast<StateMainScreenViewBase*>(state))
        page->Refresh();
    else if (state)
        state->OnStateActivated();
}

void PopupSettings::ChangeLanguage(int indexChange) {
    const auto languages = Localization::Languages();
    if (languages.empty()) return;
    const auto count = static_cast<std::ptrdiff_t>(languages.size());
    // When the chosen language no longer exists, the arrows lead to the first language and to the last one.
    std::ptrdiff_t index = indexChange > 0 ? 0 : count - 1;
    const auto current = std::ranges::find(languages, Localization::Language(), &Localization::Entry::Code);
    if (current != languages.end()) index = (current - languages.begin() + indexChange + count) % count;
    const std::string& code = languages[static_cast<std::size_t>(index)].Code;
    if (Localization::SetLanguage(code)) Preferences::Set(Constants::PLAYER_PREFS_LANGUAGE_CODE, code);
    ShowLanguage();
    RefreshPageBelow();
}

void PopupSettings::OnTermsOfServiceButtonClicked() {
    ShowDocument("terms-of-service", "Popup/Terms/Terms of service");
}

void PopupSettings::OnPrivacyPolicyButtonClicked() { ShowDocument("privacy-policy", "Popup/Terms/Privacy policy"); }

// Makes a text fit for a link. Mail programs want a space as %20, never as a plus.
static std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char c : text)
        if (std::isalnum(static_cast<unsigned char>(c)) || std::string_view("-_.~").find(c) != std::string_view::npos)
            escaped += c;
        else
            escaped += fmt::format("%{:02X}", static_cast<unsigned char>(c));
    return escaped;
}

// The subject has a fixed wording, which calls the game "Skidmoor 2".
std::string PopupSettings::SupportMail(const std::string& accountId, bool isVip) {
    return MailDraft(fmt::format("[Vexa2]{} Skidmoor 2 Support request", isVip ? "[VIP]" : ""), accountId);
}

std::string PopupSettings::MailDraft(const std::string& about, const std::string& accountId) {
    static constexpr std::string_view line = "\n\n________________________________\n\n";
    const std::string subject = fmt::format("{} - AccountId: {}", about, accountId);
    const std::string body = fmt::format(
        "{}Please Do Not Remove or Modify This Info\n\nAccount ID: {}\n\nGame version: {}\n\nModel: "
        "{}\n\nOS: {}{}Please Enter your message here\n\n",
        line, accountId, Constants::CLIENT_VERSION, Application::DeviceModel(), Application::OperatingSystem(), line);
    return fmt::format("mailto:{}?subject={}&body={}", Constants::SUPPORT_MAIL, Escaped(subject), Escaped(body));
}

void PopupSettings::OnReportButtonClicked() {
    const PlayerProfile me = PlayerData::Self ? PlayerData::Self->Profile : PlayerProfile{};
    if (Application::OpenUrl(SupportMail(me.Id, me.IsVIP))) return;
    PopupNotificationContent content;
    content.Title = Localization::Translate("Popup/Settings/Support");
    content.Message = Localization::Translate("Popup/Settings/No Mail") + "\n" + std::string(Constants::SUPPORT_MAIL);
    content.BackCloses = true;
    ShowPopupNotification(std::move(content), PopupPriority::Top);
}

void PopupSettings::Deactivate() {
    ShowChoice(*Tabs, SettingsTab);
    PopupBase::Deactivate();
}

void PopupSettings::OpenAccounts() {
    Deactivate();
    ShowServices();
}

void ShowPopupSettings() {
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupSettings>(std::make_shared<PopupSettingsContent>());
}

}  // namespace vexa
