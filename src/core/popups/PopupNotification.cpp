#include "core/popups/PopupNotification.h"

#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterPopup<PopupNotification> registered("PopupNotification", "popups/notification");
static RegisterCall<&PopupNotification::OnOkClicked> okCall("PopupNotification.Ok");
static RegisterCall<&PopupNotification::OnRetryClicked> retryCall("PopupNotification.Retry");

void PopupNotification::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupNotificationContent>(content);
    if (_content.MaskClosesPopup) WireMask([this] { OnOkClicked(); });
    ClearUI();
}

void PopupNotification::ClearUI() { inspPopUpMessage->Value.clear(); }

void PopupNotification::RefreshContentDisplay() {
    inspPopUpTitle->Value =
        _content.Title.empty() ? Localization::Translate("General/Terms/Failed") : Text::Escape(_content.Title);
    const bool hasCode = _content.ErrorType != PopupNotificationContent::NoErrorCode;
    inspErrorCode->Owner().SetActive(hasCode);
    if (hasCode)
        inspErrorCode->Value =
            Localization::Translate("Popup/Backend/Generic Error Code") + " " + std::to_string(_content.ErrorType);
    inspExitButton->SetActive(_content.Type != PopupNotifications::Error);  // the X in the corner
    inspPopUpMessage->Value = _content.Message;                             // may hold markup, unlike the title
    // A notice that lets the player try again has a second button for that. Its first button then says "Leave Game"
    // instead of "OK".
    const bool mayRetry = _content.RetryAction != nullptr;
    RetryButton->SetActive(mayRetry);
    AcknowledgeButton->SetLocalizedText(Localization::Translate(mayRetry ? "Menu/Leave Game" : "General/Buttons/OK"));
    AcknowledgeButton->ChangeColor(mayRetry ? ButtonColorScheme::Default : ButtonColorScheme::Confirm);
}

void PopupNotification::OnOkClicked() { CloseAnd(_content.AcknowledgementAction); }
void PopupNotification::OnBackPressed() {
    if (_content.BackCloses) OnOkClicked();
}
void PopupNotification::OnRetryClicked() { CloseAnd(_content.RetryAction); }

// Closes the popup before it calls the action, because the action may open this very popup again.
void PopupNotification::CloseAnd(std::function<void()> action) {
    Deactivate();
    if (action) action();
}

void PopupNotification::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

bool ShowPopupNotification(PopupNotificationContent content, PopupPriority priority) {
    PopUpManager* manager = PopUpManager::Instance();
    return manager &&
           manager->Show<PopupNotification>(std::make_shared<PopupNotificationContent>(std::move(content)), priority);
}

}  // namespace vexa
