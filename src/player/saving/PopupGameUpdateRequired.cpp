/*
 * Shows a message about a game update, where the version type in the content picks the text and
 * decides whether the popup can be closed, and the update button runs the action that the caller
 * handed over.
 */
#include "player/saving/PopupGameUpdateRequired.h"

#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Show.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterPopup<PopupGameUpdateRequired> registered("PopupGameUpdateRequired", "popups/game-update");
static RegisterCall<&PopupGameUpdateRequired::OnUpdateClicked> updateCall("PopupGameUpdateRequired.Update");

void PopupGameUpdateRequired::Initialize(PopupBaseContent& content) {
    // Kept in a member because Deactivate and OnUpdateClicked still need the type and the action
    // later.
    _content = ContentAs<PopupGameUpdateRequiredContent>(content);
    PopupBase::Initialize(content);
    inspTextUpdate->Value.clear();
    if (_content.VersionType == VersionType::UP_TO_DATE) return;  // only if nobody has filled in the content
    const bool isRequired = _content.VersionType == VersionType::UPDATE_REQUIRED;
    inspTextUpdate->Value =
        Localization::Translate(isRequired ? "Popup/Game Update/Required" : "Popup/Game Update/Available");
    inspExitButton->SetActive(!isRequired);
}

void PopupGameUpdateRequired::Deactivate() {
    // Hiding the exit button isn't enough: a call to Deactivate from elsewhere must also leave a
    // required update on the screen.
    if (_content.VersionType != VersionType::UPDATE_REQUIRED) PopupBase::Deactivate();
}

void PopupGameUpdateRequired::OnUpdateClicked() {
    // The action may be empty, as in the registration below. The click itself doesn't close the
    // popup.
    if (_content.UpdateAction) _content.UpdateAction();
}

bool ShowGameUpdateRequired(VersionType versionType, std::function<void()> updateAction) {
    auto content = std::make_shared<PopupGameUpdateRequiredContent>();
    content->VersionType = versionType;
    content->UpdateAction = std::move(updateAction);
    PopUpManager* manager = PopUpManager::Instance();
    return manager && manager->Show<PopupGameUpdateRequired>(std::move(content), PopupPriority::Error);
}

static RegisterShow shown("game-update", [](std::string_view name) {
    // Without a PopUpManager, ShowGameUpdateRequired would only return false.
    Object::Create("Popups").Add<PopUpManager>();
    return ShowGameUpdateRequired(name == "required" ? VersionType::UPDATE_REQUIRED : VersionType::UPDATE_AVAILABLE,
                                  {});
});

}  // namespace vexa
