/*
 * Asks the player to agree to the terms of service, and starts analytics once he has.
 * ShowTermsOfService tries the popup first and turns to AskPlainly when that fails. Either way the
 * caller's onAccept runs before StartAnalytics. In the popup, the toggle decides whether the agree
 * button can be pressed.
 */
#include "services/PopupTermsOfService.h"

#include "core/popups/PopupDocument.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Toggle.h"
#include "services/Analytics.h"

namespace vexa {

static RegisterPopup<PopupTermsOfService> registered("PopupTermsOfService", "popups/terms-of-service");
static RegisterCall<&PopupTermsOfService::OnAgreePressed> agreeCall("PopupTermsOfService.Agree");
static RegisterCall<&PopupTermsOfService::OnTermsOfServicePressed> termsCall("PopupTermsOfService.Terms");
static RegisterCall<&PopupTermsOfService::OnPrivacyPolicyPressed> privacyCall("PopupTermsOfService.Privacy");

void PopupTermsOfService::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupNotificationContent>(content);
    // The popup also opens again when the player comes back from reading the terms or the privacy policy. Then the
    // toggle is still as he has set it.
    inspAgreeButton->Interactable = inspAgreeToggle->IsOn;
    // Initialize runs at each opening, so the handler is replaced, not added to those of earlier
    // openings.
    inspAgreeToggle->Changed.Replace([this](bool on) { inspAgreeButton->Interactable = on; });
}

static void StartAnalytics() {
    constexpr bool IsFirstTime = true;
    if (Analytics* analytics = Analytics::Instance()) analytics->Init(IsFirstTime);
}

void PopupTermsOfService::OnAgreePressed() {
    // A copy, because Deactivate empties _content: the action stays alive even if it closes this
    // popup while it runs.
    const auto accept = _content.AcknowledgementAction;
    if (accept) accept();
    // Initialize takes the button's state from the toggle. If the toggle stayed on, the next
    // opening would start with the button enabled.
    inspAgreeToggle->Set(false);
    Deactivate();
    StartAnalytics();
}

void PopupTermsOfService::OnTermsOfServicePressed() {
    ShowDocument("terms-of-service", "Popup/Terms/Terms of service");
}

void PopupTermsOfService::OnPrivacyPolicyPressed() { ShowDocument("privacy-policy", "Popup/Terms/Privacy policy"); }

void PopupTermsOfService::Deactivate() {
    // Lets go of the accept action and all that it has captured.
    _content = {};
    PopupBase::Deactivate();
}

// Asks in a plain dialog when the popup doesn't work: nobody gets into the game without agreeing.
static bool AskPlainly(std::function<void()> onAccept) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;  // without an X in the corner
    content.Title = Localization::Translate("Popup/Terms/Title");
    content.Message =
        Localization::Translate("Popup/Terms/Message") + "\n\n" + Localization::Translate("Popup/Terms/Agree");
    content.AcknowledgementAction = [accept = std::move(onAccept)] {
        if (accept) accept();
        StartAnalytics();
    };
    return ShowPopupNotification(std::move(content), PopupPriority::Top);
}

bool ShowTermsOfService(std::function<void()> onAccept) {
    PopUpManager* manager = PopUpManager::Instance();
    // Here onAccept is dropped without being called, so the caller must handle false itself.
    if (!manager) return false;
    auto content = std::make_shared<PopupNotificationContent>();
    // Copied, not moved: AskPlainly still needs onAccept if the popup fails.
    content->AcknowledgementAction = onAccept;
    // Show can fail in two ways, by returning false or by throwing. Both lead on to the plain
    // dialog.
    try {
        if (manager->Show<PopupTermsOfService>(std::move(content), PopupPriority::Top)) return true;
    } catch (const std::exception& failure) {
        LogError(std::string("The terms of service can't be shown: ") + failure.what());
    }
    return AskPlainly(std::move(onAccept));
}

}  // namespace vexa
