#include "social/PopupNameChangePrompt.h"

#include "core/popups/NameEntry.h"
#include "core/popups/PopUpManager.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/InputField.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/saving/ServicesController.h"
#include "services/Analytics.h"

namespace vexa {

using Prompt = PopupNameChangePrompt;
static const RegisterPopup<Prompt> registered("PopupNameChangePrompt", "popups/name-change");
static const RegisterCall<&Prompt::OnApplyButtonClicked> applies("PopupNameChangePrompt.Apply");

void Prompt::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupNameChangeContent>(content);
    inspCloseButton->SetActive(_content.AllowCancel);
    if (Owner().ActiveSelf()) return;  // the popup only lay covered: what was typed stays
    inspNameInput->Changed.Replace([this](const std::string& name) { UpdateApplyButton(name); });
    inspNameInput->Set(PlayerData::Self->Profile.Name);
    UpdateApplyButton(inspNameInput->Value);  // Changed isn't called when the field held the same name before
    inspError->Value.clear();
    inspAvatars->Select(MasterCatalog::SpriteCatalog().CurrentAvatar());
}

// Without a name the button still takes a tap, and says what is missing.
void Prompt::UpdateApplyButton(const std::string& name) {
    ApplyButton->ChangeColor(name.empty() ? ButtonColorScheme::Disabled : ButtonColorScheme::Confirm);
    if (!name.empty()) inspError->Value.clear();
}

void Prompt::OnApplyButtonClicked() {
    const std::string name = NameEntry::ReadOrRefuse(*inspNameInput, *inspError);
    if (name.empty()) return;
    const Toggle* chosen = inspAvatars->Current();
    const std::string avatar = chosen ? chosen->Id : "";  // empty: the avatar stays
    if (chosen) MasterCatalog::SpriteCatalog().SetCurrentAvatar(avatar);
    const std::string sameCountry;
    PlayerData::Self->UpdatePlayerInformation(name, avatar, sameCountry);
    ServicesController::PlayerDataService().UpdatePlayerPublicInformation(PlayerData::Self);
    // Logged at each change of the name, not only in the tutorial.
    Analytics::LogEvent("TUTORIAL_STEP_COMPLETED", {{"PLAYER_SET_NAME", true}});
    const auto acknowledge = _content.AcknowledgementAction;
    Deactivate();
    if (acknowledge) acknowledge();
}

void ShowNameChange(std::function<void()> acknowledgement, bool allowCancel) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager) return;  // a scene without popups asks for no name
    auto content = std::make_shared<PopupNameChangeContent>();
    content->AllowCancel = allowCancel;
    content->AcknowledgementAction = std::move(acknowledgement);
    bool isShown = false;
    try {
        isShown = manager->Show<Prompt>(content, PopupPriority::Top);
    } catch (const std::exception& failure) {
        LogError(std::string("Nobody can be asked for a name: ") + failure.what());
    }
    // A popup that fails to open doesn't hold up what comes after it.
    if (!isShown && content->AcknowledgementAction) content->AcknowledgementAction();
}

}  // namespace vexa
